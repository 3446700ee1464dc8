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

test.each([
  ['Enter your e-mail address', 'email'],
  ['이메일 주소를 입력해 주세요', 'email'],
  ['Email or username', 'text'],
  ['E-Mail oder Telefon', 'text'],
  ['メールアドレスまたは会員番号', 'text'],
])('a field for "%s" takes what it says', async (label, type) => {
  const source = `<hierarchy>${input('et_email', `hint="${label}"`)}</hierarchy>`;
  const { fields } = await findLoginForm(source, { platform: 'android', appId });
  expect(fields.map(({ field }) => field.type)).toEqual([type]);
});
