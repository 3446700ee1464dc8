/*
 * Turns the loaded designs and the search text into what the picker shows: a loading or error
 * state, a reason for being empty, the cards or the canvas. Search results, lines and positions
 * are memoized in turn, so that a mere choice computes none of them again. Both views report a
 * press to the same toggle, which works out the new ids and hands them to onChange.
 */
import { Alert, Loader, Text } from '@mantine/core';
import { memo, useCallback, useLayoutEffect, useMemo, useRef } from 'react';
import { useSearchNews } from '../../core/controls/news/use-search-news.ts';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCanvasHost } from '../../designs/canvas/design-canvas-host.tsx';
import { toDesignEdges } from '../../designs/canvas/design-edges.ts';
import { toDesignPositions } from '../../designs/canvas/design-positions.ts';
import { DesignCards } from './design-cards.tsx';
import { findDesigns } from './design-search.ts';

export type DesignPickerView = 'canvas' | 'list';

type Props = {
  /** Absent until it is loaded. */
  content: { designs: readonly Design[]; connections: readonly DesignConnection[] } | undefined;
  /**
   * Matters only while there is no content, so a later failed reading doesn't take loaded designs
   * away.
   */
  hasFailed: boolean;
  search: string;
  view: DesignPickerView;
  selectedIds: readonly string[];
  onChange: (ids: string[]) => void;
};

/**
 * One shared array as the default, since a fresh one on each render would make the memos below run
 * every time.
 */
const none: never[] = [];

/** The designs that fit the search, or why there are none. */
export const DesignPreviewArea = memo(function DesignPreviewArea(props: Props) {
  const { content, hasFailed, search, view, selectedIds } = props;
  const { t } = useTranslation();
  // The caller may put them together anew for each choice.
  const { designs: all = none, connections = none } = content ?? {};
  // A blank search gives back the very same array, so nothing that depends on it changes either.
  const designs = useMemo(() => findDesigns(all, search), [all, search]);
  // A line needs both ends on the canvas. With A to B and B to C, a search that finds only A and B
  // keeps just the first.
  const edges = useMemo(() => {
    const shown = new Set(designs.map(({ id }) => id));
    return toDesignEdges(connections).filter(({ source, target }) => shown.has(source) && shown.has(target));
  }, [connections, designs]);
  // Computed from all designs, not from those found, so that a design keeps its place while the
  // search narrows.
  const positions = useMemo(() => toDesignPositions(all), [all]);
  const toggle = useToggle(props);
  const preview = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each search begins at the top.
  useLayoutEffect(() => {
    // The element is missing while the area is loading, failed or empty.
    if (preview.current) preview.current.scrollTop = 0;
  }, [search]);
  // Blanks alone don't count as a search, just as findDesigns ignores them.
  const isSearching = search.trim() !== '';
  const nothingFound = t('testcases.steps.designPicker.noSearchResult');
  // Gets undefined instead of a count when nothing is searched or loaded yet, so that 0 means a
  // search without result. Like the other hooks it has to stand before the early returns.
  useSearchNews(
    isSearching && content ? designs.length : undefined,
    t('designs.aiConnection.designCount', { count: designs.length }),
    nothingFound,
  );

  // Missing content comes first, as the 0 designs that stand in for it would otherwise look like
  // an empty project.
  if (!content) {
    return (
      <Area>
        {hasFailed ? (
          <Alert role="alert" color="red" title={t('common.error')}>
            {t('testcases.steps.designPicker.loadError')}
          </Alert>
        ) : (
          <>
            <Loader />
            <Text size="sm">{t('testcases.steps.designPicker.loading')}</Text>
          </>
        )}
      </Area>
    );
  }
  // Tells a search without result from a project without designs; only the latter gets the further
  // description.
  if (designs.length === 0) {
    return (
      <Area>
        <Text fw={600}>{isSearching ? nothingFound : t('testcases.steps.designPicker.empty')}</Text>
        {!isSearching && (
          <Text size="sm" c="dimmed">
            {t('testcases.steps.designPicker.emptyDescription')}
          </Text>
        )}
      </Area>
    );
  }
  return (
    <div ref={preview} className="vostrel-testcase-design-picker__preview">
      {view === 'list' ? (
        <DesignCards designs={designs} selectedIds={selectedIds} onToggle={toggle} />
      ) : (
        <DesignCanvasHost
          // Another set of designs is fitted into the view anew.
          key={designs.map(({ id }) => id).join(':')}
          readOnly
          designs={designs}
          edges={edges}
          positions={positions}
          selectedDesignIds={selectedIds}
          onDesignSelect={toggle}
        />
      )}
    </div>
  );
});

/**
 * Has the class of the filled preview too, so that the states take the same box.
 */
function Area({ children }: { children: React.ReactNode }) {
  return (
    <div className="vostrel-testcase-design-picker__preview vostrel-testcase-design-picker__state">
      {children}
    </div>
  );
}

/** Stays the same function, or each choice would draw every design of the canvas again. */
function useToggle({ selectedIds, onChange }: Pick<Props, 'selectedIds' | 'onChange'>) {
  const current = useRef({ selectedIds, onChange });
  // Renewed on each render, since the callback below never changes. Without this it would go on
  // from the ids of the first render and lose every choice made since.
  current.current = { selectedIds, onChange };
  return useCallback(({ id }: Design) => {
    const { selectedIds: ids, onChange: change } = current.current;
    // With a and b selected, toggling b leaves a, and toggling c appends it to give a, b, c. Ids
    // that aren't shown stay in the list.
    change(ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]);
  }, []);
}
