package android.app;

import android.content.Context;

public class Activity extends Context {

    public boolean isInFront = true;
    public int restarts;

    public boolean hasWindowFocus() {
        return isInFront;
    }

    public void recreate() {
        restarts++;
    }
}
