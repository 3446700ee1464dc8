import { DESIGN_IMAGE_PREPARATION, DESIGN_IMAGE_TYPES } from '../designs/design-images.ts';

const types: readonly string[] = DESIGN_IMAGE_TYPES;

/** Why the service would refuse a file, if it would. */
export function uploadRefusalOf({ type, size }: File) {
  if (!types.includes(type)) return 'api.error.file.typeInvalid';
  return size > DESIGN_IMAGE_PREPARATION.passThroughBytes ? 'api.error.file.sizeInvalid' : undefined;
}
