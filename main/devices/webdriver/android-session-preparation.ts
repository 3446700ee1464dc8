/** Runs before each automation session on an Android device, and again after it has begun. */
export type AndroidSessionPreparation = {
  before(deviceId: string, signal: AbortSignal): Promise<(signal: AbortSignal) => Promise<void>>;
};

let installed: AndroidSessionPreparation | undefined;

/** Installs what runs around each session on an Android device, whoever begins it. */
export function setAndroidSessionPreparation(preparation: AndroidSessionPreparation): void {
  installed = preparation;
}

export function getAndroidSessionPreparation(): AndroidSessionPreparation | undefined {
  return installed;
}
