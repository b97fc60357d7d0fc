package android.webkit;

public class WebSettings {

    public int textZoom = 100;

    public void setTextZoom(int textZoom) {
        this.textZoom = textZoom;
    }
}
