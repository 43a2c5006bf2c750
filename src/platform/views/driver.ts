/** For `useNativeDriver`: animations leave the script thread alone where the platform can run them itself. */
export const nativeDriver = true
