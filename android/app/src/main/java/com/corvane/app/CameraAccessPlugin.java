package com.corvane.app;

import android.Manifest;
import android.content.Intent;
import android.net.Uri;
import android.provider.Settings;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;

/** Capacitor's inherited methods check and request the permission named here. */
@CapacitorPlugin(
    name = "CameraAccess",
    permissions = @Permission(alias = "camera", strings = { Manifest.permission.CAMERA })
)
public class CameraAccessPlugin extends Plugin {

    /** Opens the app's settings, where the user can still grant a permission that was denied for good. */
    @PluginMethod
    public void openSettings(PluginCall call) {
        Uri app = Uri.fromParts("package", getContext().getPackageName(), null);
        getContext().startActivity(new Intent(Settings.ACTION_APPLICATION_DETAILS_SETTINGS, app));
        call.resolve();
    }
}
