package androidx.activity.result;

public interface ActivityResultCallback<Result> {
    void onActivityResult(Result result);
}
