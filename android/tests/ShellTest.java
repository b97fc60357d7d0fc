import android.content.Intent;
import android.content.res.Configuration;
import android.view.View;
import android.view.ViewGroup.MarginLayoutParams;
import androidx.core.view.WindowInsetsCompat;
import com.corvane.app.MainActivity;
import com.getcapacitor.Bridge;
import com.getcapacitor.JSObject;
import com.sun.net.httpserver.HttpServer;
import java.io.IOException;
import java.lang.reflect.InvocationTargetException;
import java.lang.reflect.Method;
import java.net.InetSocketAddress;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.List;
import java.util.concurrent.CopyOnWriteArrayList;

/** Tests the Android shell's own code with Capacitor's sources and stubs for Android. */
public class ShellTest {

    private static final String ACTION = "com.android.server.scannerservice.broadcast";

    public void eachTextOfTheScannerIsHandedOver() throws Exception {
        Bridge bridge = new MainActivity().start();
        List<String> scans = listen(bridge, "scannerdata");

        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "6901234567892"));
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "http://t.cn/?c=Aa\"1"));
        expect(scans, List.of("{\"text\":\"6901234567892\"}", "{\"text\":\"http:\\/\\/t.cn\\/?c=Aa\\\"1\"}"));

        bridge.activity.receiveBroadcast(new Intent("another.action").putExtra("scannerdata", "1"));
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("another extra", "2"));
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", 3));
        bridge.activity.receiveBroadcast(new Intent(ACTION));
        expect(scans.size(), 2);
    }

    public void aSecondListenerTakesThePlaceOfTheFirst() throws Exception {
        Bridge bridge = new MainActivity().start();
        List<String> first = listen(bridge, "scannerdata");
        List<String> second = listen(bridge, "value");

        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "1").putExtra("value", "2"));
        expect(first, List.of());
        expect(second, List.of("{\"text\":\"2\"}"));
        expect(bridge.savedCalls.size(), 1);
    }

    public void scansForAnotherAppAreNotHeard() throws Exception {
        Bridge bridge = new MainActivity().start();
        List<String> scans = listen(bridge, "scannerdata");
        bridge.stop();
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "1"));
        bridge.restart();
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "2"));
        expect(scans, List.of("{\"text\":\"2\"}"));
    }

    public void nothingIsHeardAfterTheEnd() throws Exception {
        Bridge bridge = new MainActivity().start();
        List<String> scans = listen(bridge, "scannerdata");
        expect(bridge.call("ScannerBroadcasts", "stop"), List.of("null"));
        expect(bridge.call("ScannerBroadcasts", "stop"), List.of("null"));
        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "1"));

        listen(bridge, "scannerdata");
        bridge.destroy();
        expect(scans, List.of());
        expect(bridge.activity.receivers.size(), 0);
        expect(bridge.savedCalls.size(), 0);
    }

    public void aScannerWithoutActionOrExtraIsRefused() throws Exception {
        Bridge bridge = new MainActivity().start();
        List<String> scans = listen(bridge, "scannerdata");
        List<String> refusal = bridge.call("ScannerBroadcasts", "listen", "action", "", "extra", "scannerdata");
        expect(refusal.get(0).startsWith("error"), true);
        expect(listen(bridge, "").get(0).startsWith("error"), true);

        bridge.activity.receiveBroadcast(new Intent(ACTION).putExtra("scannerdata", "1"));
        expect(scans.size(), 1);
    }

    public void theSettingsOpenAtThisApp() throws Exception {
        Bridge bridge = new MainActivity().start();
        bridge.call("CameraAccess", "openSettings");
        Intent settings = bridge.activity.startedActivities.get(0);
        expect(settings.action, "android.settings.APPLICATION_DETAILS_SETTINGS");
        expect(settings.data.toString(), "package:com.corvane.app");
    }

    public void theBrandOfTheDeviceIsKnown() throws Exception {
        expect(new MainActivity().start().call("DeviceBrand", "read"), List.of("{\"brand\":\"SEUIC\"}"));
    }

    public void aRequestIsSentOnceAlthoughTheConnectionBreaks() throws Exception {
        List<String> requests = new CopyOnWriteArrayList<>();
        HttpServer server = HttpServer.create(new InetSocketAddress("localhost", 0), 0);
        server.createContext("/", (exchange) -> {
            String body = new String(exchange.getRequestBody().readAllBytes(), StandardCharsets.UTF_8);
            requests.add(exchange.getRequestHeaders().getFirst("X-Token") + " " + body);
            if (body.equals("付款")) throw new IOException("Breaks the connection");
            byte[] answer = "一\n".getBytes(StandardCharsets.UTF_8);
            exchange.getResponseHeaders().add("Content-Type", "text/plain");
            exchange.sendResponseHeaders(body.isEmpty() ? 500 : 200, answer.length);
            exchange.getResponseBody().write(answer);
            exchange.close();
        });
        server.start();
        try {
            String url = "http://localhost:" + server.getAddress().getPort();
            expect(post(url, "查询"), "{\"status\":200,\"type\":\"text\\/plain\",\"text\":\"一\\n\"}");
            expect(post(url, ""), "{\"status\":500,\"type\":\"text\\/plain\",\"text\":\"一\\n\"}");
            expect(post(url, "付款").startsWith("error"), true);
        } finally {
            server.stop(0);
        }
        expect(requests, List.of("t 查询", "t ", "t 付款"));
    }

    public void thePageEndsAboveTheKeyboard() {
        View page = new MainActivity().start().getWebView();
        MarginLayoutParams layout = (MarginLayoutParams) page.getLayoutParams();
        page.insetsListener.onApplyWindowInsets(page, new WindowInsetsCompat(true));
        expect(List.of(layout.topMargin, layout.bottomMargin), List.of(24, 300));
        page.insetsListener.onApplyWindowInsets(page, new WindowInsetsCompat(false));
        expect(List.of(layout.topMargin, layout.bottomMargin), List.of(24, 48));
    }

    public void aNewFontSizeNeedsNoRestart() {
        MainActivity activity = new MainActivity();
        Bridge bridge = activity.start();
        Configuration device = new Configuration();
        device.fontScale = 1.3f;
        activity.onConfigurationChanged(device);
        expect(bridge.getWebView().getSettings().textZoom, 130);
    }

    public void theAppOutlivesItsPage() {
        Bridge bridge = new MainActivity().start();
        expect(bridge.endPage(), true);
        expect(bridge.activity.restarts, 1);

        bridge.activity.isInFront = false;
        expect(bridge.endPage(), false);
        expect(bridge.activity.restarts, 1);
    }

    private static List<String> listen(Bridge bridge, String extra) throws Exception {
        return bridge.call("ScannerBroadcasts", "listen", "action", ACTION, "extra", extra);
    }

    private static String post(String url, String body) throws Exception {
        JSObject headers = new JSObject().put("X-Token", "t");
        List<String> answers =
            new MainActivity().start().call("SingleRequests", "post", "url", url, "headers", headers, "body", body);
        for (int waits = 0; answers.isEmpty() && waits < 500; waits++) Thread.sleep(10);
        return answers.get(0);
    }

    private static void expect(Object value, Object expected) {
        if (!value.equals(expected)) throw new AssertionError("Expected " + expected + ", got " + value);
    }

    /** Writes the numbers of passed and failed tests to the given file. */
    public static void main(String[] arguments) throws Exception {
        int passed = 0;
        int failed = 0;
        for (Method test : ShellTest.class.getDeclaredMethods()) {
            if (test.getParameterCount() > 0 || test.isSynthetic()) continue;
            try {
                test.invoke(new ShellTest());
                passed++;
            } catch (InvocationTargetException failure) {
                System.out.println("✗ " + test.getName());
                failure.getCause().printStackTrace(System.out);
                failed++;
            }
        }
        Files.writeString(Path.of(arguments[0]), String.format("{\"passed\":%d,\"failed\":%d}", passed, failed));
        System.exit(failed == 0 ? 0 : 1);
    }
}
