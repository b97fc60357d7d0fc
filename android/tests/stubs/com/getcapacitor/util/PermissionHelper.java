package com.getcapacitor.util;

import android.content.Context;

public class PermissionHelper {

    public static boolean hasDefinedPermission(Context context, String permission) {
        throw new UnsupportedOperationException();
    }

    public static String[] getUndefinedPermissions(Context context, String[] permissions) {
        throw new UnsupportedOperationException();
    }
}
