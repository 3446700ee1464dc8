/*
 * Offers three choices that depend on one another: a milestone, a runner and a record. The options
 * and the chosen ids come from useReflectionTarget through the choice prop. A new choice is
 * wrapped in changeTarget, while turning a page goes straight to the hook.
 */
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { selectClasses } from '../../core/forms/field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useStatusLabel } from './status-change.tsx';
import type { useReflectionTarget } from './use-reflection-target.ts';

type Props = {
  choice: ReturnType<typeof useReflectionTarget>;
  /** Wraps every change, as another target needs another review. */
  changeTarget: (change: () => void) => void;
  /**
   * Locks all three fields. The runner and the record add a condition of their own.
   */
  disabled: boolean;
};

/** Chooses the record that takes the result. */
export function ReflectionTargetFields({ choice, changeTarget, disabled }: Props) {
  const { t } = useTranslation();
  // Used for the status in brackets behind each record. A record without a test case is listed by
  // its id in place of the title.
  const labelOf = useStatusLabel();
  const { target, reads } = choice;
  // The ids form a chain: the runner field needs a milestoneId and the record field needs a
  // runnerId. If an earlier id is empty, the field after it is disabled.
  const { milestoneId, runnerId, recordId } = target;
  // The chosen runner is read by itself, since the page of runners on show needn't contain it, and
  // this read supplies its name. It is undefined until that read is done. The record has no such
  // read here, so its chosen entry uses the id as the label.
  const runner = reads.runner.data;

  return (
    <>
      <PagedChoice
        classNames={selectClasses('vostrel-desktop-reflection-review__milestone')}
        label={t('desktopReflection.milestone')}
        data={reads.milestones.data?.data.map(({ id, title, status }) => ({
          value: id,
          label: `${title} (${t(MILESTONE_STATUS_KEYS[status])})`,
        }))}
        value={milestoneId}
        onChange={(id) => changeTarget(() => choice.chooseMilestone(id))}
        pages={{
          page: choice.milestonePage,
          totalPages: reads.milestones.data?.pagination.totalPages,
          onChange: choice.turnMilestones,
        }}
        disabled={disabled}
      />
      <PagedChoice
        classNames={selectClasses('vostrel-desktop-reflection-review__runner')}
        label={t('desktopReflection.runner')}
        data={reads.runners.data?.data.map(({ id, name }) => ({ value: id, label: name }))}
        chosen={runner && { value: runner.id, label: runner.name }}
        value={runnerId}
        onChange={(id) => changeTarget(() => choice.chooseRunner(id))}
        pages={{
          page: choice.runnerPage,
          totalPages: reads.runners.data?.pagination.totalPages,
          onChange: choice.turnRunners,
        }}
        disabled={disabled || !milestoneId}
        required
      />
      <PagedChoice
        classNames={selectClasses('vostrel-desktop-reflection-review__record')}
        label={t('desktopReflection.record')}
        data={reads.records.data?.data.map(({ id, testCase, status }) => ({
          value: id,
          label: `${testCase?.title ?? id} (${labelOf(status)})`,
        }))}
        chosen={recordId ? { value: recordId, label: recordId } : undefined}
        value={recordId}
        onChange={(id) => changeTarget(() => choice.chooseRecord(id))}
        disabled={disabled || !runnerId}
        required
      />
    </>
  );
}
