/*
 * Stores the rules from the planning documents, group by group, and links them to the designs that
 * they speak of. The links use ids worked out from screen names instead of a search in the
 * records, so the names must match those in designs.ts.
 */
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { addRuleGroup } from '../resources/designs/rule-groups.ts';
import { addRule } from '../resources/designs/rules.ts';
import { designId } from './designs.ts';

/** Planning documents by group, each with the screens that it is about. */
const documents: Record<string, [description: string, ...screens: string[]][]> = {
  '여권과 본인 확인': [
    ['여권은 도착일 기준으로 6개월 이상 유효해야 한다.', 'passport', 'passengers'],
    ['인증번호는 3분 동안 유효하고 다섯 번 틀리면 10분 동안 입력을 막는다.', 'code'],
    ['여권 번호는 화면과 로그에서 가운데를 가린다.', 'passport'],
  ],
  'Beds and holds': [
    [
      'A chosen bed is held for ten minutes, whatever happens to the app.',
      'cabin',
      'payment',
      'payment-failed',
    ],
    ['Two people never pay for one bed. Who chose it first keeps it.', 'cabin'],
    ['Prices on the results already contain every fee.', 'results', 'payment'],
  ],
  遅延と払い戻し: [
    ['60分以上の遅れでは、待つ・変更する・払い戻すの三つから選べる。', 'delay', 'rebook'],
    ['会社の都合による変更と払い戻しに手数料はかからない。', 'rebook', 'refund'],
    ['乗船口の変更は1分以内にすべての旅客に届く。', 'boarding', 'ticket'],
  ],
};

export function addRules(db: Records, project: Project): void {
  for (const [title, rules] of Object.entries(documents)) {
    const group = addRuleGroup(db, project, title);
    // The first string is the rule and the others are screens, so the rule with 'delay' and
    // 'rebook' becomes one rule with two links.
    for (const [description, ...screens] of rules) {
      const rule = addRule(db, project, description, group.id);
      for (const name of screens) {
        // Nothing here checks the name: a misspelled one would give an id that belongs to no
        // design.
        db.ruleDesigns.add({ projectId: project.id, ruleId: rule.id, designId: designId(name) });
      }
    }
  }
  // Has neither a group nor linked screens, as it speaks of every text in the app.
  addRule(
    db,
    project,
    'Every text fits in Korean, English and Japanese at the largest size of letters.',
    null,
  );
}
