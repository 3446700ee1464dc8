import type { AndroidSessionPreparation } from '../../core/ports/device-ports.ts';

let installed: AndroidSessionPreparation | undefined;

/** Installs what runs around each session on an Android device, whoever begins it. */
export function setAndroidSessionPreparation(preparation: AndroidSessionPreparation): void {
  installed = preparation;
}

export function getAndroidSessionPreparation(): AndroidSessionPreparation | undefined {
  return installed;
}
