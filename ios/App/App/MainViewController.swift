import Capacitor
import WebKit

/// Only lets the app itself call the plugins. Capacitor listens to all frames, including third-party pages.
class MainViewController: CAPBridgeViewController {

    override func capacitorDidLoad() {
        let handler = (bridge as! CapacitorBridge).webViewDelegationHandler
        handler.contentController.removeScriptMessageHandler(forName: "bridge")
        handler.contentController.add(MainFrameMessages(to: handler), name: "bridge")
    }
}

private class MainFrameMessages: NSObject, WKScriptMessageHandler {

    private let receiver: WKScriptMessageHandler

    init(to receiver: WKScriptMessageHandler) {
        self.receiver = receiver
    }

    func userContentController(_ userContentController: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame else { return }
        receiver.userContentController(userContentController, didReceive: message)
    }
}
