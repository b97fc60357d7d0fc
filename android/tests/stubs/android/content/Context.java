package android.content;

import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;

/** Hands broadcasts of other apps to the receivers that are open to them. */
public class Context {

    public final Map<BroadcastReceiver, IntentFilter> receivers = new HashMap<>();
    public final List<Intent> startedActivities = new ArrayList<>();

    public void unregisterReceiver(BroadcastReceiver receiver) {
        if (receivers.remove(receiver) == null) throw new IllegalArgumentException("Receiver not registered");
    }

    public void receiveBroadcast(Intent intent) {
        for (BroadcastReceiver receiver : List.copyOf(receivers.keySet())) {
            if (receivers.get(receiver).action.equals(intent.action)) receiver.onReceive(this, intent);
        }
    }

    public void startActivity(Intent intent) {
        startedActivities.add(intent);
    }

    public String getPackageName() {
        return "com.corvane.app";
    }
}
