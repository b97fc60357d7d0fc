package com.corvane.app;

import android.os.Build;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Returns the brand, by which handhelds are recognised. Capacitor only has the maker, which may differ. */
@CapacitorPlugin(name = "DeviceBrand")
public class DeviceBrandPlugin extends Plugin {

    @PluginMethod
    public void read(PluginCall call) {
        call.resolve(new JSObject().put("brand", Build.BRAND));
    }
}
