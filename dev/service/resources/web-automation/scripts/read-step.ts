/*
 * Reads the sentences of a test step into commands by trying a list of phrases on them, each a
 * pattern paired with the function that writes its command. The script of the words outside
 * quotation marks decides between the English lists and the Korean and Japanese ones. In read,
 * each match is blanked out of the text, so phrases listed earlier take precedence, and a quoted
 * name left at the end makes the whole text unreadable.
 */
import { type Command, commands, name, type Phrase, phrase, roleWords } from './step-phrases.ts';

/**
 * Captures one group, the role word, which is undefined when the text names none. The group comes
 * before the name, as press, wait and expectElement take their arguments.
 */
const role = `(?:the )?(?:(${roleWords}) )?`;

/** How people write down what to do. */
const doing: Phrase[] = [
  [phrase(`open ${name}`), commands.open],
  [phrase(`(?:type|enter|and) ${name} into ${name}`), commands.type],
  [phrase(`(?:the|its) (?:account's )?(name|password) into ${name}`), commands.signIn],
  [phrase(`choose ${name} (?:in|from|for) ${name}`), commands.choose],
  [phrase(`(?:press|click|tap|tick) ${role}${name}`), commands.press],
  [phrase(`follow ${role}${name}`), (_, text) => commands.follow(text)],
  [phrase(`wait for ${role}${name}`), commands.wait],
];

/** How people write down what they expect to see. */
const expecting: Phrase[] = [
  [phrase(`address ${name}`), commands.expectAddress],
  [phrase(`message ${name}`), commands.expectMessage],
  [phrase(`${role}${name}`), commands.expectElement],
];

/** Korean and Japanese name things first and say at the end what to do with them. */
const object = '(?:을|를|を)';
const place = ' ?(?:란|필드|欄)?(?:에서|에|から|で|に) ?';
/**
 * Here the role follows the name, so its group comes second and the phrases for press and wait
 * swap the two.
 */
const laterRole = ` ?(${roleWords})?${object}? ?`;
/**
 * The words for a password must also stand in passwords in step-phrases.ts, or signIn takes them
 * for a user name.
 */
const half = '(?:계정의? ?|アカウントの)?(이름|아이디|비밀번호|名前|ユーザー名|パスワード)';
const typing = '(?:입력|적|入力|書)';
const choosing = '(?:선택|고[르른릅]|選)';

/**
 * Either the field or the text may come first. The commands expect the text first, so phrases that
 * capture the field first swap their groups.
 */
const doingLater: Phrase[] = [
  [phrase(`${name}${place}${name}${object} ?${typing}`), (field, text) => commands.type(text, field)],
  [phrase(`${name}${object} ?${name}${place}${typing}`), commands.type],
  [phrase(`${name}${place}${half}${object} ?${typing}`), (field, word) => commands.signIn(word, field)],
  [phrase(`${half}${object} ?${name}${place}${typing}`), commands.signIn],
  [phrase(`${name}${place}${name}${object} ?${choosing}`), (field, value) => commands.choose(value, field)],
  [
    phrase(`${name}${laterRole}(?:누[르른릅]|눌러|클릭|탭하|押|クリック|タップ)`),
    (text, word) => commands.press(word, text),
  ],
  [phrase(`${name}${laterRole}(?:따라|たど)`), commands.follow],
  [phrase(`${name}${laterRole}(?:기다|待)`), (text, word) => commands.wait(word, text)],
  [
    phrase(`${name} ?(?:페이지|주소|ページ)?(?:을|를|으?로|を|に|へ) ?(?:[엽열연]|이동|접속|開|移動)`),
    commands.open,
  ],
];

const expectingLater: Phrase[] = [
  [phrase(`(?:주소|アドレス)[은는가が는は]? ?${name}`), commands.expectAddress],
  [phrase(`(?:메시지|メッセージ)[은는가がは]? ?${name}`), commands.expectMessage],
  [phrase(`${name}(?:이?라는|という)? ?(?:메시지|メッセージ)`), commands.expectMessage],
  [phrase(`${name}(?:이?라는|という)? ?(${roleWords})`), (text, word) => commands.expectElement(word, text)],
];

/**
 * Quoted names do not count: an English step that presses "확인" is still read with the English
 * phrases.
 */
const isEastern = (text: string) =>
  /[\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(withoutNames(text));
const withoutNames = (text: string) => text.replace(phrase(name), '');

/** Whether a step without a command only asks to look at something. */
export const isLook = (text: string) =>
  /^(look|check|see|read)\b|확인|살펴|봅니다|본다|보세요|確認|見ます|見る/i.test(text);

export const readInstruction = (text: string) => read(text, isEastern(text) ? doingLater : doing);
/**
 * The last English phrase takes any quoted name as an element, so it has to come after all others.
 * Put first, it would turn the name after 주소 into a heading.
 */
export const readExpectation = (text: string) =>
  read(text, isEastern(text) ? [...expectingLater, ...expecting] : expecting);

/** The commands in the order of the text; nothing when it names something that no phrase accounts for. */
function read(text: string, phrases: Phrase[]): Command[] | undefined {
  const found: { place: number; command: Command }[] = [];
  let rest = text;
  for (const [pattern, write] of phrases) {
    rest = rest.replace(pattern, (match, ...groups) => {
      // After the captured groups, replace passes the offset of the match, the first number among
      // the arguments. What stands before it are the groups, however many the pattern has.
      const at = groups.findIndex((group) => typeof group === 'number');
      found.push({ place: groups[at], command: write(...groups.slice(0, at)) });
      // Blanks of equal length keep later offsets true to the original text and stop another
      // phrase from matching the same words.
      return ' '.repeat(match.length);
    });
  }
  if (/["“「]/.test(rest)) return undefined;
  // Phrases are found in the order of the list, not of the text. In 'Press "Send", open "/in"' the
  // open phrase is found first, at 14, then press at 0; sorting puts press first again.
  return found.sort((one, other) => one.place - other.place).map(({ command }) => command);
}
