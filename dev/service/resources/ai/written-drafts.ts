/*
 * Makes test case drafts from a fixed stock of ideas, without calling a model. The language is
 * picked from the feature description; each design is then paired with each idea of that language,
 * its title is filled in, and titles that exist already are dropped. In pipeline mode the rest get
 * steps until the step budget is spent. Nothing is stored, and only the random ids differ between
 * two calls with the same input.
 */
import type { Language } from '../../../../shared/contracts/primitives.ts';
import { escapeMarkup } from '../../../common/markup.ts';
import type { Design } from '../../records/designs.ts';

type Idea = { title: string; description: string; steps: [action: string, expected: string][] };

/** What the stand-in for the model knows about testing a screen; `{}` is the screen's title. */
const ideas: Record<Language, Idea[]> = {
  ko: [
    {
      title: '{} 화면이 정상적으로 열린다',
      description: '처음 방문한 사용자가 화면의 모든 정보를 볼 수 있는지 확인합니다.',
      steps: [
        ['{} 화면을 연다', '제목과 안내가 보인다'],
        ['끝까지 스크롤한다', '잘린 글자가 없다'],
      ],
    },
    {
      title: '{} 화면에서 잘못된 입력을 막는다',
      description: '빈 값과 너무 긴 값을 넣었을 때의 안내를 확인합니다.',
      steps: [['아무것도 입력하지 않고 계속한다', '무엇이 빠졌는지 알려 준다']],
    },
    {
      title: '{} 화면이 느린 네트워크에서도 동작한다',
      description: '연결이 끊겼다가 돌아왔을 때 입력한 내용이 남아 있는지 확인합니다.',
      steps: [['비행기 모드를 켰다가 끈다', '입력한 내용이 그대로 있다']],
    },
  ],
  ja: [
    {
      title: '{}画面が正しく表示される',
      description: '初めて開いた利用者がすべての情報を確認できること。',
      steps: [['{}画面を開く', '見出しと案内が表示される']],
    },
    {
      title: '{}画面で誤った入力を防ぐ',
      description: '空の値と長すぎる値への案内を確認する。',
      steps: [['何も入力せずに進む', '足りない項目が示される']],
    },
    {
      title: '{}画面が遅い回線でも動作する',
      description: '接続が戻ったときに入力内容が残っていること。',
      steps: [['機内モードを入れて切る', '入力内容がそのまま残る']],
    },
  ],
  en: [
    {
      title: '{} opens with everything on it',
      description: 'Somebody who is here for the first time sees all there is to see.',
      steps: [
        ['Open {}', 'Its heading and help are there'],
        ['Scroll to the end', 'No text is cut off'],
      ],
    },
    {
      title: '{} refuses wrong input',
      description: 'Nothing at all, far too much, and <b>markup</b>.',
      steps: [['Go on without typing anything', 'The missing fields are named']],
    },
    {
      title: '{} copes with a slow connection',
      description: 'What was typed is still there once the connection is back.',
      steps: [['Switch flight mode on and off', 'Nothing that was typed is gone']],
    },
  ],
};

type Order = {
  mode: 'pipeline' | 'fast';
  featureDescription: string;
  maxSteps?: number | undefined;
  existingDraftTitles: string[];
};

/** Writes in the language of the request, and nothing that is there already. */
export function writeDrafts(order: Order, designs: Design[]) {
  const { featureDescription, existingDraftTitles, mode, maxSteps = 20 } = order;
  let stepsLeft = maxSteps;
  // Titles are filled in before the filter because they are compared with finished titles,
  // character for character. The filter precedes the dealing out of steps, so a dropped idea uses
  // up none of the budget.
  return designs
    .flatMap((design) => ideas[languageOf(featureDescription)].map((idea) => ({ design, idea })))
    .map(({ design, idea }) => ({ design, idea, title: idea.title.replace('{}', design.title) }))
    .filter(({ title }) => !existingDraftTitles.includes(title))
    .flatMap(({ design, idea, title }) => {
      const draft = { id: crypto.randomUUID(), title, steps: [] };
      // Fast drafts carry just an id, a title and an empty list of steps, and leave the budget
      // untouched.
      if (mode === 'fast') return draft;
      const steps = idea.steps.slice(0, stepsLeft).map(([action, expected]) => ({
        id: crypto.randomUUID(),
        title: action.replace('{}', design.title),
        descriptionHTML: `<p>${escapeMarkup(action.replace('{}', design.title))}</p><p>→ ${escapeMarkup(expected)}</p>`,
        sceneId: design.id,
        status: 'MATCHED',
      }));
      // The budget is shared by all designs and spent in order. For one English design and a
      // maximum of 3, the first idea takes 2 steps, the second takes 1, and the third gets none
      // and is left out.
      stepsLeft -= steps.length;
      return steps.length === 0 ? [] : { ...draft, description: idea.description, steps };
    });
}

function languageOf(text: string): Language {
  // One Hangul character is enough, and it is looked for first, so Korean text with Han characters
  // in it stays Korean. Han characters alone count as Japanese.
  if (/\p{Script=Hangul}/u.test(text)) return 'ko';
  return /\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Han}/u.test(text) ? 'ja' : 'en';
}
