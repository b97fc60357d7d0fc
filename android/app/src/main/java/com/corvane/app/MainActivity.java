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
}
