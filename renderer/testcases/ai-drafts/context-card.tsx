/*
 * Shows the rules linked to the chosen designs, with a checkbox for each and one for all, and
 * counts the connections among those designs. The card holds no choice itself: each change builds
 * the complete next list of rule ids and hands it to onChange, and the ticks follow from the
 * context passed back in. Rules are drawn through RowsInSight, and a notice takes their place when
 * there are none.
 */
import { Alert, Badge, Checkbox, Paper, Text, Title } from '@mantine/core';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import type { RuleGroup } from '../../core/data/designs/rule-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { generationPart } from './generation-classes.ts';
import type { chosenContext } from './generation-context.ts';

type Props = {
  /**
   * Already narrowed by chosenContext: ruleIds holds nothing outside rules, so the two counts can
   * be compared.
   */
  context: ReturnType<typeof chosenContext>;
  ruleGroups: readonly RuleGroup[];
  disabled: boolean;
  /**
   * Gets the whole next selection, not a difference; ids that chosenContext dropped are missing
   * from it as well.
   */
  onChange: (ruleIds: string[]) => void;
};

/**
 * Stands outside the component so that RowsInSight gets the same function at each render.
 */
const estimateHeight = () => 78;

/** What the model is given beside the designs: the rules that belong to them, each of which can be left out. */
export function ContextCard({ context, ruleGroups, disabled, onChange }: Props) {
  const { t } = useTranslation();
  // These designs are just the chosen ones, so a rule's badges leave out other designs that link
  // it.
  const { designs, rules, ruleIds, connections } = context;
  const chosenIds = new Set(ruleIds);
  const rows = rules.map((rule) => ({ key: rule.id, rule }));
  // A rule ticked again goes to the end: from r1, r3, toggling r1 gives r3, and toggling it once
  // more gives r3, r1.
  const toggle = (id: string) =>
    onChange(chosenIds.has(id) ? ruleIds.filter((other) => other !== id) : [...ruleIds, id]);
  // Without the length test, no rules at all would count as complete, as 0 equals 0. With two of
  // three rules ticked the box is indeterminate and a click selects all three; the next click
  // clears them.
  const isComplete = rules.length > 0 && ruleIds.length === rules.length;
  return (
    <Paper withBorder p="md" radius="md" className={generationPart('card')}>
      <div className={generationPart('card-head')}>
        <Title order={3} size="h5">
          {t('testcases.ai.context.title')}
        </Title>
        <Badge variant="light">{t('testcases.ai.context.projectIncluded')}</Badge>
      </div>
      <Text size="sm" c="dimmed">
        {t('testcases.ai.context.description')}
      </Text>
      <div className={generationPart('card-head')}>
        <Text size="sm" fw={600}>
          {t('testcases.ai.context.ruleTitle')}
        </Text>
        <Badge variant="light" color="gray">
          {t('testcases.ai.context.selectedRules', { selected: ruleIds.length, total: rules.length })}
        </Badge>
        <Checkbox
          size="xs"
          ml="auto"
          label={t('testcases.ai.context.selectAllRules')}
          checked={isComplete}
          indeterminate={!isComplete && ruleIds.length > 0}
          disabled={disabled || rules.length === 0}
          onChange={() => onChange(isComplete ? [] : rules.map(({ id }) => id))}
        />
      </div>
      {rules.length === 0 && <Alert color="gray">{t('testcases.ai.context.noLinkedRules')}</Alert>}
      {rules.length > 0 && (
        <RowsInSight
          aria-label={t('testcases.ai.context.ruleTitle')}
          className={generationPart('rules')}
          rows={rows}
          estimateHeight={estimateHeight}
          renderRow={({ rule: { id, description, ruleGroupId } }) => (
            <Paper
              component="label"
              withBorder
              p="sm"
              radius="sm"
              className={generationPart('rule')}
              data-disabled={disabled || undefined}
            >
              <Checkbox
                size="xs"
                aria-label={t('testcases.ai.context.selectRule', { description })}
                checked={chosenIds.has(id)}
                disabled={disabled}
                onChange={() => toggle(id)}
              />
              <span className={generationPart('rule-text')}>
                {ruleGroupId && (
                  <Text size="xs" c="dimmed" span>
                    {ruleGroups.find((group) => group.id === ruleGroupId)?.title ??
                      t('testcases.ai.context.ruleGroup')}
                  </Text>
                )}
                <span>{description}</span>
                <span className={generationPart('rule-designs')}>
                  {designs
                    .filter((design) => design.ruleIds.includes(id))
                    .map((design) => (
                      <Badge key={design.id} variant="default" size="sm" fw={500}>
                        {design.title}
                      </Badge>
                    ))}
                </span>
              </span>
            </Paper>
          )}
        />
      )}
      <Text size="xs" c="dimmed">
        {t('testcases.ai.context.connectionSummary', { count: connections.length })}
      </Text>
    </Paper>
  );
}
