package com.corvane.app;

import android.os.Build;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Handhelds are known by their brand; Capacitor tells the manufacturer only, which may be another. */
@CapacitorPlugin(name = "DeviceBrand")
public class DeviceBrandPlugin extends Plugin {

    @PluginMethod
    public void read(PluginCall call) {
        call.resolve(new JSObject().put("brand", Build.BRAND));
    }
}
