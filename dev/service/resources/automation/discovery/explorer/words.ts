/*
 * Keeps each sentence of the explorer once per language, so that code picks a set by the run's
 * locale and then a member by its role. titleOf in screen-names.ts takes start and login from here
 * when a place has no better name or turns out to be a login. Plain strings stand as they are,
 * while members that need a label, a title, an app or a count are functions, as each language puts
 * that value elsewhere in the sentence.
 */
import type { Language } from '../../../../../../shared/contracts/primitives.ts';

/**
 * The shape that every language has to fill: a member added here fails type checking until en, ko
 * and ja all have it.
 */
type Words = {
  start: string;
  login: string;
  /**
   * Takes the whole list, as an empty one needs a sentence of its own and not an empty
   * enumeration.
   */
  offers(labels: string[]): string;
  tap(label: string): string;
  scroll: string;
  back: string;
  wait: string;
  stuck: string;
  helpOn: string;
  needsLogin: string;
  signIn: string;
  /**
   * The address comes before the password in each language, so a position means the same field
   * whatever the locale.
   */
  credentials: string[];
  spent: string;
  done(screens: number): string;
  /** For the test cases that are written afterwards. */
  section(app: string): string;
  reach(title: string): string;
  foundBy(app: string): string;
  startsAt(title: string): string;
  tapStep(label: string): string;
  isShown(title: string): string;
};

/**
 * Two labels, Points and Alerts, become “Points”, “Alerts”. An empty list gives an empty text,
 * which is why offers looks at the length first.
 */
const quoted = (labels: string[]) => labels.map((label) => `“${label}”`).join(', ');

/** What the explorer says, in the language of its run. */
export const words: Record<Language, Words> = {
  en: {
    start: 'Start screen',
    login: 'Sign in',
    offers: (labels) => (labels.length > 0 ? `Offers ${quoted(labels)}.` : 'Offers nothing to open.'),
    tap: (label) => `“${label}” has not been opened from here yet.`,
    scroll: 'The list may go on below what is visible.',
    back: 'Everything here has been tried; other screens still have something new.',
    wait: 'The screen seems to be loading.',
    stuck: 'No safe way leads on from here.',
    helpOn: 'I can’t find a way on from here. Open another screen of the app on the phone, then continue.',
    needsLogin: 'The screen asks for an account.',
    signIn: 'The app asks you to sign in. Do it on the phone or fill in the fields here, then continue.',
    credentials: ['Email', 'Password'],
    spent: 'The budget of this exploration is used up.',
    // The count follows a colon, so the sentence reads right for one screen as well as for many.
    done: (screens) => `Nothing new is left. Screens found: ${screens}.`,
    section: (app) => `Explored: ${app}`,
    reach: (title) => `“${title}” can be reached`,
    foundBy: (app) => `Written by AI after it explored ${app}.`,
    startsAt: (title) => `The app shows “${title}”.`,
    tapStep: (label) => `Tap “${label}”`,
    isShown: (title) => `“${title}” is shown.`,
  },
  ko: {
    start: '시작 화면',
    login: '로그인',
    offers: (labels) =>
      labels.length > 0 ? `열 수 있는 항목: ${quoted(labels)}` : '열 수 있는 항목이 없습니다.',
    // Korean particles change with the last sound of the word before them. Labels and titles
    // therefore stand after a colon or before a fixed noun, and no particle touches the inserted
    // text.
    tap: (label) => `아직 열어 보지 않은 항목입니다: “${label}”`,
    scroll: '보이는 부분 아래로 목록이 더 이어질 수 있습니다.',
    back: '이 화면은 모두 살펴보았고, 다른 화면에 새로운 항목이 남아 있습니다.',
    wait: '화면을 불러오는 중인 것 같습니다.',
    stuck: '여기서 안전하게 이동할 방법이 없습니다.',
    helpOn: '더 진행할 방법을 찾지 못했습니다. 휴대폰에서 앱의 다른 화면을 연 뒤 계속해 주세요.',
    needsLogin: '계정이 필요한 화면입니다.',
    signIn: '앱에서 로그인을 요구합니다. 휴대폰에서 직접 로그인하거나 아래 항목을 입력한 뒤 계속해 주세요.',
    credentials: ['이메일', '비밀번호'],
    spent: '이번 탐색에서 쓸 수 있는 한도를 모두 사용했습니다.',
    done: (screens) => `새로 살펴볼 항목이 없습니다. 찾은 화면: ${screens}개`,
    section: (app) => `앱 탐색: ${app}`,
    reach: (title) => `화면 이동 확인: “${title}”`,
    foundBy: (app) => `AI가 ${app} 앱을 탐색한 뒤 작성했습니다.`,
    startsAt: (title) => `앱에 “${title}” 화면이 열려 있습니다.`,
    tapStep: (label) => `“${label}” 누르기`,
    isShown: (title) => `다음 화면이 표시됩니다: “${title}”`,
  },
  ja: {
    start: 'スタート画面',
    login: 'ログイン',
    offers: (labels) => (labels.length > 0 ? `開ける項目：${quoted(labels)}` : '開ける項目はありません。'),
    tap: (label) => `まだ開いていない項目です：“${label}”`,
    scroll: '見えている部分の下にリストが続いている可能性があります。',
    back: 'この画面はすべて確認しました。ほかの画面に新しい項目が残っています。',
    wait: '画面を読み込んでいるようです。',
    stuck: 'ここから安全に進む方法がありません。',
    helpOn: '先へ進む方法が見つかりません。スマートフォンでアプリの別の画面を開いてから続けてください。',
    needsLogin: 'アカウントが必要な画面です。',
    signIn:
      'アプリがログインを求めています。スマートフォンでログインするか、下の項目に入力してから続けてください。',
    credentials: ['メールアドレス', 'パスワード'],
    spent: 'この探索で使える上限に達しました。',
    done: (screens) => `新しく確認する項目はありません。見つかった画面：${screens}`,
    section: (app) => `アプリ探索：${app}`,
    reach: (title) => `画面遷移の確認：“${title}”`,
    foundBy: (app) => `AIが${app}を探索したあとに作成しました。`,
    // Japanese particles keep their form after any word, so they can follow the inserted title
    // directly.
    startsAt: (title) => `アプリに“${title}”が表示されています。`,
    tapStep: (label) => `“${label}”をタップする`,
    isShown: (title) => `“${title}”が表示されます。`,
  },
};
