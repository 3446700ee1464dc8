/** Where macOS has the Java that comes with Android Studio. */
export const studioJavaHome = '/Applications/Android Studio.app/Contents/jbr/Contents/Home';
