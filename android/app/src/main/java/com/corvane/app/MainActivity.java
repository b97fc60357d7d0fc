package com.corvane.app;

import android.os.Bundle;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        registerPlugin(ScannerBroadcastsPlugin.class);
        registerPlugin(CameraAccessPlugin.class);
        super.onCreate(savedInstanceState);
    }

    @Override
    protected void load() {
        super.load();
        // Every frame gets this object, and a web page of others could set any cookie. The app needs none.
        bridge.getWebView().removeJavascriptInterface("CapacitorCookiesAndroidInterface");
    }
}
