package com.corvane.app;

import android.content.res.Configuration;
import android.os.Build;
import android.os.Bundle;
import android.view.View;
import android.view.ViewGroup.MarginLayoutParams;
import android.webkit.RenderProcessGoneDetail;
import android.webkit.WebView;
import androidx.core.graphics.Insets;
import androidx.core.view.ViewCompat;
import androidx.core.view.WindowInsetsCompat;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.WebViewListener;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        registerPlugin(ScannerBroadcastsPlugin.class);
        registerPlugin(CameraAccessPlugin.class);
        registerPlugin(DeviceBrandPlugin.class);
        registerPlugin(SingleRequestsPlugin.class);
        super.onCreate(savedInstanceState);
    }

    @Override
    protected void load() {
        super.load();
        // Every frame gets this object, so a third-party page could set any cookie. The app doesn't need it.
        bridge.getWebView().removeJavascriptInterface("CapacitorCookiesAndroidInterface");
        bridge.addWebViewListener(new WebViewListener() {
            /** Starts over if Android has ended the page to free memory. In the background, the app may just end. */
            @Override
            public boolean onRenderProcessGone(WebView page, RenderProcessGoneDetail detail) {
                boolean isInFront = hasWindowFocus();
                if (isInFront) recreate();
                return isInFront;
            }
        });
        // Up to Android 14, the system itself keeps its bars and the keyboard clear of the page.
        if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.VANILLA_ICE_CREAM) {
            ViewCompat.setOnApplyWindowInsetsListener(bridge.getWebView(), MainActivity::keepClear);
        }
    }

    /** Applies a new font size, which the page otherwise only takes over when the app starts. */
    @Override
    public void onConfigurationChanged(Configuration device) {
        super.onConfigurationChanged(device);
        if (bridge != null) bridge.getWebView().getSettings().setTextZoom(Math.round(100 * device.fontScale));
    }

    private static WindowInsetsCompat keepClear(View page, WindowInsetsCompat insets) {
        Insets covered = insets.getInsets(
            WindowInsetsCompat.Type.systemBars() | WindowInsetsCompat.Type.displayCutout() | WindowInsetsCompat.Type.ime()
        );
        MarginLayoutParams layout = (MarginLayoutParams) page.getLayoutParams();
        layout.setMargins(covered.left, covered.top, covered.right, covered.bottom);
        page.setLayoutParams(layout);
        return WindowInsetsCompat.CONSUMED;
    }
}
