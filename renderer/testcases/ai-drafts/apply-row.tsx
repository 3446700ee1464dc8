/*
 * Lets the user pick the section that receives the drafts and start applying them. It keeps no
 * state: the choice and the click go up through callbacks, and the parent sends back the resolved
 * section. Having no section is an option of its own, so null and NO_SECTION_VALUE are translated
 * into each other at the field's edge.
 */
import { Button, Select, Text } from '@mantine/core';
import { NO_SECTION_VALUE } from '../../core/data/ai-cases/ai-forms.ts';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { generationPart, generationSelectClasses } from './generation-classes.ts';

type Props = {
  sections: readonly Pick<TestCaseSection, 'id' | 'title'>[];
  /** Null for no section. */
  sectionId: string | null;
  /**
   * Gets NO_SECTION_VALUE instead of null when the field is cleared: with section s1 chosen,
   * clearing reports NO_SECTION_VALUE, and a sectionId of null then shows that option.
   */
  onChooseSection: (value: string) => void;
  isBusy: boolean;
  isApplying: boolean;
  canApply: boolean;
  onApply: () => void;
};

/** More than anybody reads through; the others are found by typing. */
const listedSections = 200;

export function ApplyRow(props: Props) {
  const { sections, sectionId, onChooseSection, isBusy, isApplying, canApply, onApply } = props;
  const { t } = useTranslation();
  return (
    <>
      <Text size="xs" c="dimmed">
        {t('testcases.ai.applyNotice')}
      </Text>
      <div className={generationPart('destination')}>
        <Select
          classNames={generationSelectClasses}
          label={t('testcases.ai.section')}
          data={[
            { value: NO_SECTION_VALUE, label: t('testcases.noSection') },
            ...sections.map(({ id, title }) => ({ value: id, label: title })),
          ]}
          value={sectionId ?? NO_SECTION_VALUE}
          onChange={(value) => onChooseSection(value ?? NO_SECTION_VALUE)}
          limit={listedSections}
          searchable
          clearable={sectionId !== null}
          allowDeselect={false}
          disabled={isBusy}
        />
        <Button loading={isApplying} disabled={!canApply} onClick={onApply}>
          {t('testcases.ai.applyToProject')}
        </Button>
      </div>
    </>
  );
}
