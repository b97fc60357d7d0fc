package androidx.activity.result.contract;

public class ActivityResultContract<Input, Result> {}
