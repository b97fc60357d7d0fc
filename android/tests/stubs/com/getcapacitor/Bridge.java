package com.getcapacitor;

import android.content.Context;
import android.content.Intent;
import android.webkit.WebView;
import androidx.activity.result.ActivityResultCallback;
import androidx.activity.result.ActivityResultLauncher;
import androidx.activity.result.contract.ActivityResultContract;
import androidx.appcompat.app.AppCompatActivity;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/** Calls the plugins as the web view does. */
public class Bridge {

    public final AppCompatActivity activity;
    public final Map<String, PluginCall> savedCalls = new HashMap<>();
    private final WebView webView = new WebView();
    private final List<WebViewListener> webViewListeners = new ArrayList<>();
    private final Map<String, PluginHandle> plugins = new HashMap<>();
    private int calls;

    Bridge(AppCompatActivity activity, List<Class<? extends Plugin>> plugins) {
        this.activity = activity;
        try {
            for (Class<? extends Plugin> plugin : plugins) {
                PluginHandle handle = new PluginHandle(this, plugin);
                this.plugins.put(handle.getId(), handle);
            }
        } catch (Exception error) {
            throw new IllegalStateException(error);
        }
    }

    /** The answers so far, to which a call that is kept alive adds more. */
    public List<String> call(String plugin, String method, Object... options) throws Exception {
        JSObject data = new JSObject();
        for (int i = 0; i < options.length; i += 2) data.put((String) options[i], options[i + 1]);
        MessageHandler handler = new MessageHandler(this);
        PluginCall call = new PluginCall(handler, plugin, String.valueOf(++calls), method, data);
        plugins.get(plugin).invoke(method, call);
        if (call.isKeptAlive()) saveCall(call);
        return handler.answers;
    }

    public void stop() {
        for (PluginHandle plugin : plugins.values()) plugin.getInstance().handleOnStop();
    }

    public void restart() {
        for (PluginHandle plugin : plugins.values()) plugin.getInstance().handleOnStart();
    }

    public void destroy() {
        for (PluginHandle plugin : plugins.values()) plugin.getInstance().handleOnDestroy();
    }

    /** Returns whether the app goes on. */
    public boolean endPage() {
        boolean isHandled = false;
        for (WebViewListener listener : webViewListeners) isHandled |= listener.onRenderProcessGone(webView, null);
        return isHandled;
    }

    public void addWebViewListener(WebViewListener listener) {
        webViewListeners.add(listener);
    }

    public WebView getWebView() {
        return webView;
    }

    public Context getContext() {
        return activity;
    }

    public AppCompatActivity getActivity() {
        return activity;
    }

    public void saveCall(PluginCall call) {
        savedCalls.put(call.getCallbackId(), call);
    }

    public PluginCall getSavedCall(String callbackId) {
        return savedCalls.get(callbackId);
    }

    public void releaseCall(PluginCall call) {
        savedCalls.remove(call.getCallbackId());
    }

    <Input, Result> ActivityResultLauncher<Input> registerForActivityResult(
        ActivityResultContract<Input, Result> contract,
        ActivityResultCallback<Result> callback
    ) {
        return (input) -> {
            throw new UnsupportedOperationException();
        };
    }

    // Named by Capacitor's base class of all plugins, and called by none of ours.

    CapConfig getConfig() {
        throw new UnsupportedOperationException();
    }

    void execute(Runnable work) {
        throw new UnsupportedOperationException();
    }

    void savePermissionCall(PluginCall call) {
        throw new UnsupportedOperationException();
    }

    PluginCall getPermissionCall(String pluginId) {
        throw new UnsupportedOperationException();
    }

    Map<String, PermissionState> getPermissionStates(Plugin plugin) {
        throw new UnsupportedOperationException();
    }

    boolean validatePermissions(Plugin plugin, PluginCall call, Map<String, Boolean> permissions) {
        throw new UnsupportedOperationException();
    }

    PluginCall getPluginCallForLastActivity() {
        throw new UnsupportedOperationException();
    }

    void setPluginCallForLastActivity(PluginCall call) {
        throw new UnsupportedOperationException();
    }

    void startActivityForPluginWithResult(PluginCall call, Intent intent, int requestCode) {
        throw new UnsupportedOperationException();
    }
}
