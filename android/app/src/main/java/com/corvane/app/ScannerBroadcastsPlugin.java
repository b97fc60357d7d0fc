package com.corvane.app;

import android.content.BroadcastReceiver;
import android.content.Context;
import android.content.Intent;
import android.content.IntentFilter;
import androidx.core.content.ContextCompat;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** The built-in scanner of a handheld, whose service broadcasts each text that it reads. */
@CapacitorPlugin(name = "ScannerBroadcasts")
public class ScannerBroadcastsPlugin extends Plugin {

    private BroadcastReceiver receiver;
    private IntentFilter filter;
    private boolean isRegistered;
    private PluginCall listener;

    /** Resolves once for each scan. A later call replaces this one. */
    @PluginMethod(returnType = PluginMethod.RETURN_CALLBACK)
    public void listen(PluginCall call) {
        String action = call.getString("action", "");
        String extra = call.getString("extra", "");
        if (action.isEmpty() || extra.isEmpty()) {
            call.reject("A scanner is known by its action and extra");
            return;
        }
        stopListening();
        call.setKeepAlive(true);
        listener = call;
        receiver = new BroadcastReceiver() {
            @Override
            public void onReceive(Context context, Intent intent) {
                String text = intent.getStringExtra(extra);
                if (text != null) call.resolve(new JSObject().put("text", text));
            }
        };
        filter = new IntentFilter(action);
        register();
    }

    @PluginMethod
    public void stop(PluginCall call) {
        stopListening();
        call.resolve();
    }

    // Scans made while another app is in front are meant for that app.
    @Override
    protected void handleOnStop() {
        unregister();
    }

    @Override
    protected void handleOnStart() {
        if (receiver != null) register();
    }

    @Override
    protected void handleOnDestroy() {
        stopListening();
    }

    private void stopListening() {
        if (receiver == null) return;
        unregister();
        receiver = null;
        listener.release(bridge);
    }

    private void register() {
        if (isRegistered) return;
        // The scanner's service is another app, so the receiver must be exported.
        ContextCompat.registerReceiver(getContext(), receiver, filter, ContextCompat.RECEIVER_EXPORTED);
        isRegistered = true;
    }

    private void unregister() {
        if (!isRegistered) return;
        getContext().unregisterReceiver(receiver);
        isRegistered = false;
    }
}
