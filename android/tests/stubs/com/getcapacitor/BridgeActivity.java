package com.getcapacitor;

import android.content.res.Configuration;
import android.os.Bundle;
import androidx.appcompat.app.AppCompatActivity;
import java.util.ArrayList;
import java.util.List;

public class BridgeActivity extends AppCompatActivity {

    protected Bridge bridge;
    private final List<Class<? extends Plugin>> plugins = new ArrayList<>();

    public Bridge start() {
        onCreate(null);
        return bridge;
    }

    protected void onCreate(Bundle savedInstanceState) {
        load();
    }

    protected void load() {
        bridge = new Bridge(this, plugins);
    }

    public void onConfigurationChanged(Configuration device) {}

    public void registerPlugin(Class<? extends Plugin> plugin) {
        plugins.add(plugin);
    }
}
