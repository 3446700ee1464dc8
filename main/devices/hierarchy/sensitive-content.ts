import { maskSecretText } from '../../../shared/contracts/secret-masking.ts';
import type { UiNode } from './describe-node.ts';
import { isHint } from './shown-hint.ts';
import type { SourceNode } from './walk-source.ts';

/** Tells that there is an address; where it begins and ends does not matter. */
const mailAddress = /[\w`.!#$%&'*+/=?^{|}~-]@[a-z0-9-]{1,63}\.[a-z0-9-]/i;

/** Whether an attribute's value gives a secret or somebody's mail address away. */
export function holdsSecret(value: string): boolean {
  // Most values are one of these two.
  if (value === 'false' || value === 'true') return false;
  return maskSecretText(value) !== value || (value.includes('@') && mailAddress.test(value));
}

const isSet = (flag: string | undefined) => flag !== undefined && /^(?:true|1)$/i.test(flag);

/** Whether a node is a password field, or a field in which anything is written. */
export function holdsInput({ className, editable }: UiNode, { attributes }: SourceNode): boolean {
  const { password, secure, secureTextEntry, text, value, label, 'content-desc': description } = attributes;
  if (isSet(password) || isSet(secure) || isSet(secureTextEntry)) return true;
  if (/SecureTextField/i.test(className)) return true;
  return (
    editable && [text, value, label, description].some((said) => said?.trim() && !isHint(said, attributes))
  );
}
