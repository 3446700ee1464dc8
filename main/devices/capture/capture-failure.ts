import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { AppiumCommandError } from '../webdriver/appium-command-error.ts';

export function toInspectorError(error: unknown): InspectorError {
  return error instanceof InspectorError ? error : new InspectorError('CAPTURE_FAILED', { cause: error });
}

/** An exploration's own checks run inside its captures, so their failures are passed on unchanged. */
export function toCaptureFailure(error: unknown): Error {
  return error instanceof DiscoveryContractError ? error : toInspectorError(error);
}

/** What may be logged of a failure: anything more could quote the screen. */
export function describeCaptureFailure(error: unknown): string {
  if (error instanceof InspectorError || error instanceof DiscoveryContractError) return error.code;
  return error instanceof AppiumCommandError ? error.message : 'NATIVE_COMMAND_FAILED';
}
