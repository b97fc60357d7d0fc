import Capacitor
import WebKit

/// Only the app itself may call the plugins. Capacitor listens to every frame, and web pages of others run in one.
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
