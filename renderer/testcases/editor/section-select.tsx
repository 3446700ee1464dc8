/*
 * A searchable select for the section of a test case that leaves the searching to the service.
 * Typed text is debounced and sent as a query, and the page that comes back fills the list. The
 * current section is read separately by its id and added when the page lacks it, so its title can
 * still be shown.
 */
import { Select } from '@mantine/core';
import { useDebouncedValue } from '@mantine/hooks';
import { useState } from 'react';
import { useTestCaseSection, useTestCaseSections } from '../../core/data/test-cases/test-case-sections.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  disabled?: boolean;
  /** A section's id; null for none. */
  value: string | null;
  /**
   * Receives null when the field is cleared.
   */
  onChange: (sectionId: string | null) => void;
};

/** Finds a section among any number of them: the service searches, and the current one is always offered. */
export function SectionSelect({ projectId, disabled = false, value, onChange }: Props) {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  const current = useTestCaseSection(value, projectId);
  // The field also reports the title of what is chosen.
  const typed = text === current.data?.title ? '' : text.trim();
  // Waits until the text has rested for 250 ms: typing "pay" quickly leads to one search, not
  // three.
  const [search] = useDebouncedValue(typed, 250);
  const page = useTestCaseSections({ projectId, search });

  const listed = page.data?.data ?? [];
  const isListed = listed.some(({ id }) => id === value);
  // With section s9 chosen and a page of s1 and s2, the list is s9, s1, s2; without it the select
  // would have no title for its value. If the page already holds s9, nothing is added, because the
  // widget needs unique values. The value is tested too, so nothing is added when no section is
  // chosen.
  const sections = current.data && value && !isListed ? [current.data, ...listed] : listed;
  const isFetching = page.isFetching || current.isFetching;
  // The filter returns the options untouched, as a local match would hide the current section or
  // results that the service found in another way. The hint under the input appears when there are
  // further pages.
  return (
    <Select
      className="vostrel-testcase-editor__section"
      label={t('testcases.editor.section')}
      placeholder={t('testcases.editor.sectionPlaceholder')}
      description={page.data?.pagination.hasNext && t('testcases.editor.sectionSearchHint')}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      data={sections.map(({ id, title }) => ({ value: id, label: title }))}
      value={value}
      onChange={onChange}
      disabled={disabled}
      searchable
      clearable
      allowDeselect={false}
      openOnFocus={false}
      onSearchChange={setText}
      filter={({ options }) => options}
      loading={isFetching}
      nothingFoundMessage={t(isFetching ? 'common.loading' : 'testcases.editor.sectionNotFound')}
    />
  );
}
