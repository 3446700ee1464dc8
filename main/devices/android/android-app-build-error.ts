type AndroidAppBuildErrorCode = 'INVALID_INPUT' | 'UNAVAILABLE' | 'CHANGED';

/** The identity of an installed app could not be told for certain. */
export class AndroidAppBuildError extends Error {
  override readonly name = 'AndroidAppBuildError';
  readonly code: AndroidAppBuildErrorCode;

  constructor(code: AndroidAppBuildErrorCode) {
    super(`ANDROID_APP_BUILD_${code}`);
    this.code = code;
  }
}
