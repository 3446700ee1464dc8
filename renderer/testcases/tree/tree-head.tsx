/*
 * Draws the bar above the test case tree from props alone and hands what the user does back
 * through callbacks, so the search text and the current section live with the caller. The last
 * section of the path decides the heading, the colour picker and the parent for a new section;
 * with an empty path, a general heading takes its place. The buttons and the path are memoised
 * apart from the search line, which gets the full props and is drawn anew with the typed text.
 * Pressing the down arrow in the search field passes control to the caller.
 */
import { ActionIcon, Anchor, Badge, Button, Group, TextInput, Title, Tooltip } from '@mantine/core';
import { IconChartDots3, IconFolderPlus, IconSearch, IconSparkles, IconX } from '@tabler/icons-react';
import { type KeyboardEvent, memo, useEffect, useRef } from 'react';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SectionColorPicker } from '../sections/section-color-picker.tsx';
import { isComposing } from './titles/use-title-form.ts';
import type { RowActions } from './tree-actions.ts';

export type TreeHeadProps = Pick<RowActions, 'onAddSection' | 'onChangeSectionColor'> & {
  /** "all", "none" for the test cases without a section, or a section's id. */
  currentSectionId?: string;
  /**
   * Without it the links of the path are still drawn, but a click on them does nothing.
   */
  onSelectSection?: (sectionId: string) => void;
  /**
   * The text as typed, spaces included. Text of spaces alone counts as no search in the heading,
   * and the button to clear the field stays hidden.
   */
  searchText?: string;
  onSearchChange?: (text: string) => void;
  onOpenAiGeneration?: () => void;
  /**
   * As with the other two actions, leaving the callback out removes its button.
   */
  onOpenAiAnalysis?: () => void;
  /** Check boxes in place of everything that edits. */
  selectMode?: boolean;
  /** The lists hold what is linked to the selected designs. */
  designFiltered?: boolean;
  stats?: { total: number; sections: number; ungrouped: number };
};

type Props = TreeHeadProps & {
  /** From the top-most section to the current one. */
  path: readonly TestCaseSection[];
  /**
   * Feeds the count beside the heading. Zero test cases read as the short text for an empty place,
   * unless a design filter or a search is on, when the number 0 is shown. Zero sections leave the
   * badge out.
   */
  visible: { sections: number; testCases: number };
  onLeaveDownwards: () => void;
};

/** Where the user is in the tree, what can be opened from here, and the search. */
export function TreeHead(props: Props) {
  const { path, visible, designFiltered = false, onSelectSection, onAddSection } = props;
  const { onOpenAiAnalysis, onOpenAiGeneration } = props;
  const { t } = useTranslation();
  // Undefined for an empty path. A new section is then added with null as its parent id instead of
  // a section's id.
  const section = path.at(-1);
  return (
    <header className="vostrel-testcase-tree__head">
      <Path path={path} onSelectSection={onSelectSection} />
      <div className="vostrel-testcase-tree__heading">
        <div className="vostrel-testcase-tree__heading-text">
          {section && (
            <SectionColorPicker
              section={section}
              onChange={props.onChangeSectionColor}
              disabled={props.selectMode}
            />
          )}
          <Title order={2} size="h4" className="vostrel-testcase-tree__heading-title">
            {section?.title ?? t(headingKey(props.currentSectionId, designFiltered))}
          </Title>
          <div className="vostrel-testcase-tree__visible-count">
            {visible.testCases > 0 || designFiltered || props.searchText?.trim()
              ? t('testcases.count', { count: visible.testCases })
              : t('testcases.empty.short')}
            {visible.sections > 0 && (
              <Badge variant="light" color="gray" size="sm" fw={500}>
                {t('testcases.section.count', { count: visible.sections })}
              </Badge>
            )}
          </div>
        </div>
        <HeadActions
          sectionId={section?.id ?? null}
          {...{ onAddSection, onOpenAiAnalysis, onOpenAiGeneration }}
        />
      </div>
      <SearchLine {...props} />
    </header>
  );
}

// A key in the search box draws the head twice, but none of what follows.

const Path = memo(function Path({ path, onSelectSection }: Pick<Props, 'path' | 'onSelectSection'>) {
  // The memo holds only while the caller passes the same path array and the same callback; a path
  // built anew on each draw would defeat it.
  const { t } = useTranslation();
  return (
    <nav className="vostrel-testcase-tree__path">
      <Anchor component="button" size="xs" c="dimmed" onClick={() => onSelectSection?.('all')}>
        {t('testcases.breadcrumb.root')}
      </Anchor>
      {path.map(({ id, title }, index) => {
        // With three sections in the path, index 2 is the current one. Undefined instead of false
        // leaves the attribute and the styles out altogether for the others.
        const isHere = index === path.length - 1;
        return (
          <Anchor
            key={id}
            component="button"
            size="xs"
            c={isHere ? undefined : 'dimmed'}
            fw={isHere ? 600 : undefined}
            aria-current={isHere || undefined}
            onClick={() => onSelectSection?.(id)}
          >
            {title}
          </Anchor>
        );
      })}
    </nav>
  );
});

type HeadActionsProps = Pick<Props, 'onAddSection' | 'onOpenAiAnalysis' | 'onOpenAiGeneration'> & {
  /**
   * The id and not the section, so that a renamed or recoloured section, which may come as a new
   * object, does not draw the buttons again.
   */
  sectionId: string | null;
};

const HeadActions = memo(function HeadActions(props: HeadActionsProps) {
  const { sectionId, onAddSection, onOpenAiAnalysis, onOpenAiGeneration } = props;
  const { t } = useTranslation();
  return (
    <Group gap={6} ml="auto" wrap="nowrap">
      {onOpenAiAnalysis && (
        <Button
          variant="default"
          size="xs"
          leftSection={<IconChartDots3 size={15} />}
          onClick={onOpenAiAnalysis}
        >
          {t('testcases.aiAnalysis.open')}
        </Button>
      )}
      {onOpenAiGeneration && (
        <Button
          variant="light"
          size="xs"
          leftSection={<IconSparkles size={15} />}
          onClick={onOpenAiGeneration}
        >
          {t('testcases.ai.open')}
        </Button>
      )}
      {onAddSection && (
        <Tooltip label={t('testcases.section.addChild')}>
          <ActionIcon
            variant="default"
            size={30}
            aria-label={t('testcases.section.addChild')}
            onClick={() => onAddSection(sectionId)}
          >
            <IconFolderPlus size={16} aria-hidden />
          </ActionIcon>
        </Tooltip>
      )}
    </Group>
  );
});

/**
 * Compared by identity, so a new stats object with the same three numbers is drawn again. The
 * names in the list serve both as fields of the object and as the ends of the message keys, so the
 * two must stay alike.
 */
const Stats = memo(function Stats({ stats }: Required<Pick<Props, 'stats'>>) {
  const { t } = useTranslation();
  return (
    <Group gap={6} wrap="nowrap">
      {(['total', 'sections', 'ungrouped'] as const).map((name) => (
        <Badge key={name} variant="light" color="gray" size="sm" fw={500}>
          {t(`testcases.stats.${name}`, { count: stats[name] })}
        </Badge>
      ))}
    </Group>
  );
});

/**
 * Asked only when the path gives no section. "none" comes before the design filter, so the heading
 * for test cases without a section stays while a filter is on. Any other id that has no path falls
 * through to the general headings.
 */
function headingKey(currentSectionId: string | undefined, isDesignFiltered: boolean) {
  if (currentSectionId === 'none') return 'testcases.noSection';
  return isDesignFiltered ? 'testcases.designFiltered.title' : 'testcases.all';
}

/**
 * The empty default keeps the field controlled by React from the first draw, even when no search
 * text is passed.
 */
function SearchLine({ searchText = '', onSearchChange, onLeaveDownwards, stats, selectMode }: Props) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  // Choosing begins with a search; the dialog can't focus the field itself, as the tree may appear later.
  useEffect(() => {
    // Runs when the line first appears and whenever the mode changes, but not on later draws, so
    // it does not pull the focus back while the user works elsewhere.
    if (selectMode) input.current?.focus();
  }, [selectMode]);
  const clear = () => {
    onSearchChange?.('');
    // The button goes away with the text.
    input.current?.focus();
  };
  // While an input method is composing, the down arrow moves through its suggestions and must not
  // leave the field. The default is prevented so that the key does not also move the caret or
  // scroll.
  const leave = (event: KeyboardEvent) => {
    if (event.key !== 'ArrowDown' || isComposing(event)) return;
    event.preventDefault();
    onLeaveDownwards();
  };
  return (
    <div className="vostrel-testcase-tree__search">
      <TextInput
        ref={input}
        data-autofocus={selectMode || undefined}
        size="xs"
        className="vostrel-testcase-tree__search-field"
        value={searchText}
        onChange={(event) => onSearchChange?.(event.currentTarget.value)}
        onKeyDown={leave}
        placeholder={t('testcases.searchPlaceholder')}
        aria-label={t('testcases.searchPlaceholder')}
        leftSection={<IconSearch size={14} aria-hidden />}
        rightSection={
          searchText.trim() && (
            <ActionIcon
              variant="subtle"
              color="gray"
              size="sm"
              aria-label={t('testcases.search.clear')}
              onClick={clear}
            >
              <IconX size={14} aria-hidden />
            </ActionIcon>
          )
        }
      />
      {stats && <Stats stats={stats} />}
    </div>
  );
}
