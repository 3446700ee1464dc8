import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { Rule } from '../../core/data/designs/rule-records.ts';

export type ProjectContext = {
  designs: readonly Design[];
  rules: readonly Rule[];
  connections: readonly DesignConnection[];
};

type Choice = { designIds: readonly string[]; ruleIds: readonly string[] };

const linkedRuleIds = (designs: readonly Design[]) => new Set(designs.flatMap(({ ruleIds }) => ruleIds));

/** What a choice means in the project as it is now: somebody may have deleted what was chosen. */
export function chosenContext({ designs, rules, connections }: ProjectContext, choice: Choice) {
  const chosenIds = new Set(choice.designIds);
  const chosen = designs.filter(({ id }) => chosenIds.has(id));
  const livingIds = new Set(chosen.map(({ id }) => id));
  const linkedIds = linkedRuleIds(chosen);
  const linkedRules = rules.filter(({ id }) => linkedIds.has(id));
  const offeredIds = new Set(linkedRules.map(({ id }) => id));
  const among = connections.filter(
    ({ sourceDesignId, targetDesignId }) => livingIds.has(sourceDesignId) && livingIds.has(targetDesignId),
  );
  const joinedIds = new Set(among.flatMap((line) => [line.sourceDesignId, line.targetDesignId]));
  return {
    designs: chosen,
    designIds: choice.designIds.filter((id) => livingIds.has(id)),
    rules: linkedRules,
    ruleIds: choice.ruleIds.filter((id) => offeredIds.has(id)),
    connections: among,
    /** Chosen designs without a connection to another chosen one. */
    disconnectedCount: chosen.length > 1 ? chosen.filter(({ id }) => !joinedIds.has(id)).length : 0,
  };
}

/** Adds the rules of newly chosen designs; a rule that was taken out stays out unless a new design has it too. */
export function rulesAfterDesigns(
  designs: readonly Design[],
  { designIds, ruleIds }: Choice,
  nextIds: readonly string[],
): string[] {
  const next = designs.filter(({ id }) => nextIds.includes(id));
  const stillLinked = linkedRuleIds(next);
  const added = linkedRuleIds(next.filter(({ id }) => !designIds.includes(id)));
  return [...new Set([...ruleIds.filter((id) => stillLinked.has(id)), ...added])];
}
