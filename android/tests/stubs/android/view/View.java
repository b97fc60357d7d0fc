package android.view;

import android.view.ViewGroup.MarginLayoutParams;
import androidx.core.view.OnApplyWindowInsetsListener;

public class View {

    public OnApplyWindowInsetsListener insetsListener;
    private ViewGroup.LayoutParams layout = new MarginLayoutParams();

    public ViewGroup.LayoutParams getLayoutParams() {
        return layout;
    }

    public void setLayoutParams(ViewGroup.LayoutParams layout) {
        this.layout = layout;
    }
}
