package android.content;

import android.net.Uri;
import java.util.HashMap;
import java.util.Map;

public class Intent {

    public final String action;
    public final Uri data;
    private final Map<String, Object> extras = new HashMap<>();

    public Intent(String action) {
        this(action, null);
    }

    public Intent(String action, Uri data) {
        this.action = action;
        this.data = data;
    }

    public Intent putExtra(String name, String value) {
        extras.put(name, value);
        return this;
    }

    public Intent putExtra(String name, int value) {
        extras.put(name, value);
        return this;
    }

    /** Null for an extra of another type, as on Android. */
    public String getStringExtra(String name) {
        return extras.get(name) instanceof String text ? text : null;
    }
}
