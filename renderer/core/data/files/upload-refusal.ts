import { MAX_IMAGE_BYTES } from '../../../../shared/contracts/channels/image-upload.ts';
import { DESIGN_IMAGE_TYPES } from '../designs/design-images.ts';

const types: readonly string[] = DESIGN_IMAGE_TYPES;

/** Why the service would refuse a file, if it would. */
export function uploadRefusalOf({ type, size }: File) {
  if (!types.includes(type)) return 'api.error.file.typeInvalid';
  return size > MAX_IMAGE_BYTES ? 'api.error.file.sizeInvalid' : undefined;
}
