package com.getcapacitor;

import java.util.List;
import java.util.concurrent.CopyOnWriteArrayList;

/** Keeps what a plugin answers to one call of the web view. */
public class MessageHandler {

    public final List<String> answers = new CopyOnWriteArrayList<>();
    private final Bridge bridge;

    MessageHandler(Bridge bridge) {
        this.bridge = bridge;
    }

    public void sendResponseMessage(PluginCall call, PluginResult result, PluginResult error) {
        answers.add(error != null ? "error " + error : String.valueOf(result));
        if (!call.isKeptAlive()) call.release(bridge);
    }
}
