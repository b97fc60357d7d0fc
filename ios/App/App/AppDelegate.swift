import Capacitor
import UIKit

@UIApplicationMain
class AppDelegate: UIResponder, UIApplicationDelegate {

    /// The plugins look for the window here. The one for the keyboard sizes the page by it.
    var window: UIWindow?

    // These notifications tell the push plugin whether the registration succeeded.

    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }
}

/// Apps that are built with Xcode 27 only start if they have this. The storyboard sets the window.
class SceneDelegate: UIResponder, UIWindowSceneDelegate {

    var window: UIWindow? {
        didSet { (UIApplication.shared.delegate as? AppDelegate)?.window = window }
    }
}
