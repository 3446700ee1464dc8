/*
 * Shows the facts of a milestone that the overview needs: when it is due, and how many of its test
 * cases are resolved.
 */
import { shownMilestoneDate } from '../../core/data/milestones/milestone-dates.ts';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './milestone-facts.css';

export function MilestoneDueDate({ endDate }: Pick<Milestone, 'endDate'>) {
  const { t } = useTranslation();
  const date = shownMilestoneDate(endDate);
  // Without a date to show, nothing is drawn, not even an empty element.
  return date && <span className="vostrel-milestone-facts__due">{t('milestones.dueOn', { date })}</span>;
}

/** How many test cases a milestone has, and how far their tests are. */
export function MilestoneExecution({ milestone }: { milestone: Milestone }) {
  const { t } = useTranslation();
  const count = milestone.testCaseRecordCount ?? 0;
  const resolved = milestone.testCaseResolvedCount ?? 0;
  // 2 of 3 resolved give 67. Without test cases the rate is 0, as dividing by zero would put NaN
  // into the text and the width of the bar.
  const rate = count === 0 ? 0 : Math.round((resolved / count) * 100);
  return (
    <span className="vostrel-milestone-facts">
      <span>{t('milestones.testcaseCountLong', { count })}</span>
      <span className="vostrel-milestone-facts__rate" title={t('milestones.executionRateDefinition')}>
        {t('milestones.executionRateValue', { rate })}
      </span>
      <span className="vostrel-milestone-facts__bar">
        <span style={{ inlineSize: `${rate}%` }} />
      </span>
    </span>
  );
}
