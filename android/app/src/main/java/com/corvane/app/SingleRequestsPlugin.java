package com.corvane.app;

import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.io.ByteArrayOutputStream;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.net.HttpURLConnection;
import java.net.URL;
import java.nio.charset.StandardCharsets;
import java.util.Iterator;

/**
 * Sends each request once. Android repeats what Capacitor sends if the connection breaks before the answer, for
 * instance because the phone leaves the WLAN, and a payment would be booked twice.
 */
@CapacitorPlugin(name = "SingleRequests")
public class SingleRequestsPlugin extends Plugin {

    @PluginMethod
    public void post(PluginCall call) {
        new Thread(() -> {
            try {
                call.resolve(post(call.getString("url"), call.getObject("headers"), call.getString("body")));
            } catch (Exception | OutOfMemoryError error) {
                call.reject(error.toString());
            }
        }).start();
    }

    private static JSObject post(String url, JSObject headers, String text) throws IOException {
        byte[] body = text.getBytes(StandardCharsets.UTF_8);
        HttpURLConnection connection = (HttpURLConnection) new URL(url).openConnection();
        connection.setRequestMethod("POST");
        connection.setDoOutput(true);
        // The app gives up after a minute, and the user may send again. The first request must not leave then.
        connection.setConnectTimeout(60_000);
        connection.setReadTimeout(60_000);
        // Android doesn't keep a body whose length it knows, so it can't send it again.
        connection.setFixedLengthStreamingMode(body.length);
        // Servers close idle connections. A request that is on its way by then would be lost.
        connection.setRequestProperty("Connection", "close");
        for (Iterator<String> names = headers.keys(); names.hasNext(); ) {
            String name = names.next();
            connection.setRequestProperty(name, headers.getString(name));
        }
        try (OutputStream request = connection.getOutputStream()) {
            request.write(body);
        }
        int status = connection.getResponseCode();
        try (InputStream answer = status < 400 ? connection.getInputStream() : connection.getErrorStream()) {
            return new JSObject()
                .put("status", status)
                .put("type", connection.getContentType())
                .put("text", answer == null ? "" : read(answer));
        }
    }

    private static String read(InputStream answer) throws IOException {
        ByteArrayOutputStream text = new ByteArrayOutputStream();
        byte[] part = new byte[16_384];
        for (int length; (length = answer.read(part)) >= 0; ) text.write(part, 0, length);
        return text.toString("UTF-8");
    }
}
