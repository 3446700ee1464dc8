import { expect, test } from 'vitest';
import { findLoginForm } from './find-login-form.ts';

const appId = 'example.app';
const input = (id: string, more = '') =>
  `<android.widget.EditText package="${appId}" resource-id="${appId}:id/${id}" enabled="true" text="" ${more}/>`;

test('asks for a field by what its users read, not by its id in the code', async () => {
  const source = `<hierarchy>${input('et_mail', 'hint="Your address"')}${input('et_email_2')}</hierarchy>`;
  const { fields } = await findLoginForm(source, { platform: 'android', appId });
  expect(fields.map(({ field }) => [field.label, field.type])).toEqual([
    ['Your address', 'text'],
    ['', 'email'],
  ]);
});
