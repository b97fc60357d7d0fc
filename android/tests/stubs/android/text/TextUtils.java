package android.text;

public class TextUtils {

    public static String join(CharSequence delimiter, Object[] parts) {
        return java.util.Arrays.stream(parts).map(String::valueOf).collect(java.util.stream.Collectors.joining(delimiter));
    }
}
