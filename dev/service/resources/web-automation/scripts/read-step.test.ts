/*
 * Gives the same steps in English, Korean and Japanese and expects equal commands from all three.
 * Each group first checks the English result by itself, since three undefined results would also
 * equal each other.
 */
import { expect, test } from 'vitest';
import { readExpectation, readInstruction } from './read-step.ts';

test('steps are understood alike in three languages', () => {
  const instructions = [
    'Open "/report", type "Scarf" into "Thing", choose "Starling" for "Ship", then press "Send" and follow "Back"',
    '"/report"를 열고 "Thing"에 "Scarf"를 입력한 뒤 "Ship"에서 "Starling"을 선택하고 "Send" 버튼을 누릅니다. 그리고 "Back" 링크를 따라갑니다.',
    '「/report」を開き、「Thing」に「Scarf」を入力し、「Ship」から「Starling」を選び、「Send」ボタンを押して「Back」リンクをたどる。',
  ].map(readInstruction);
  // Pressing and following both become a click; only the role in their target differs.
  expect(instructions[0]?.map(({ action }) => action)).toEqual([
    'navigate',
    'fill',
    'selectOption',
    'click',
    'click',
  ]);
  expect(instructions).toEqual(Array(3).fill(instructions[0]));

  // The names of the account stand without quotation marks here, so they have to become
  // credentials and not literal text.
  const logins = [
    'Type the name into "Name" and the password into "Password"',
    '계정의 이름을 "Name"에 입력하고 "Password"에 비밀번호를 입력합니다',
    'アカウントの名前を「Name」に入力し、「Password」にパスワードを入力する',
  ].map(readInstruction);
  expect(logins[0]).toHaveLength(2);
  expect(logins).toEqual(Array(3).fill(logins[0]));

  const expectations = [
    'The address "/in", the message "Thank you", the heading "Desk" and the button "Sign out"',
    '주소는 "/in", 메시지 "Thank you", "Desk" 제목과 "Sign out" 버튼이 보입니다',
    'アドレスは「/in」、メッセージ「Thank you」、「Desk」見出しと「Sign out」ボタンが見えます',
  ].map(readExpectation);
  // Address, message, heading and button, one command each.
  expect(expectations[0]).toHaveLength(4);
  expect(expectations).toEqual(Array(3).fill(expectations[0]));
});
