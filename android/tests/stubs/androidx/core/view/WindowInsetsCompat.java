package androidx.core.view;

import androidx.core.graphics.Insets;

/** Covered by the system: 24 at the top by its clock, 48 at the bottom, and 300 there by an open keyboard. */
public class WindowInsetsCompat {

    public static final WindowInsetsCompat CONSUMED = new WindowInsetsCompat(false);
    private final boolean hasKeyboard;

    public WindowInsetsCompat(boolean hasKeyboard) {
        this.hasKeyboard = hasKeyboard;
    }

    public Insets getInsets(int types) {
        boolean isCovered = (types & Type.ime()) != 0 && hasKeyboard;
        return (types & Type.systemBars()) == 0 ? new Insets(0, isCovered ? 300 : 0) : new Insets(24, isCovered ? 300 : 48);
    }

    public static class Type {

        public static int systemBars() {
            return 1;
        }

        public static int displayCutout() {
            return 2;
        }

        public static int ime() {
            return 4;
        }
    }
}
