import { randomBytes } from 'node:crypto';
import { product } from '../../../shared/product.ts';

const digits = { usr: 64, dcode: 48, agent: 48 };

/** A secret text whose form tells what it opens, such as `vst_usr_…`. */
export function newToken(kind: keyof typeof digits): string {
  return `${product.tokenPrefix}_${kind}_${randomBytes(digits[kind] / 2).toString('hex')}`;
}
