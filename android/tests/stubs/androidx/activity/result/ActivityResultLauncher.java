package androidx.activity.result;

public interface ActivityResultLauncher<Input> {
    void launch(Input input);
}
