package android.view;

public class ViewGroup {

    public static class LayoutParams {}

    public static class MarginLayoutParams extends LayoutParams {

        public int topMargin;
        public int bottomMargin;

        public void setMargins(int left, int top, int right, int bottom) {
            topMargin = top;
            bottomMargin = bottom;
        }
    }
}
