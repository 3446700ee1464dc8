/*
 * Divides the space between the design panel and an optional test case panel through flex-grow.
 * The stored ratio is clamped and passed to the splitter as percentages; moving the divider stores
 * a new ratio, which renders both panes again. The same ratio serves columns and stacked panes, so
 * a change of layout keeps the shares. Until the preference scope is ready the panes are split in
 * half and the splitter is disabled, so nothing is stored under a provisional key.
 */
import { clamp, useMergedRef, useSplitter } from '@mantine/hooks';
import { useId, useMemo, useRef } from 'react';
import { useIsNarrow } from '../core/controls/pages/use-is-narrow.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { AfterCanvasContext } from '../designs/canvas/skip-canvas.tsx';
import { DesignPanel } from './design-panel.tsx';
import { TestcasePanel } from './testcase-panel.tsx';
import { useStoredPreference } from './use-stored-preference.ts';

const minRatio = 0.2;
const maxRatio = 0.8;
const widthForColumns = 640;

/**
 * Keeps either pane from shrinking below a fifth: 0.95 becomes 0.8 and 0.1 becomes 0.2.
 */
export const clampSplitRatio = (ratio: number) => clamp(ratio, minRatio, maxRatio);

type Props = { testcaseVisible: boolean; preferenceScope: string; isPreferenceScopeReady: boolean };

/** The designs and their test cases, with a divider that can be moved. */
export function WorkspaceSplitPane(props: Props) {
  const { testcaseVisible, preferenceScope, isPreferenceScopeReady: isReady } = props;
  const { t } = useTranslation();
  const pane = useRef<HTMLDivElement>(null);
  const isStacked = useIsNarrow(pane, widthForColumns);
  const [stored, setRatio] = useStoredPreference(`workspace:fixed-split-ratio:v2:${preferenceScope}`);
  // Number.isFinite converts nothing, so undefined, a string or any other stored value that is not
  // a number falls back to 0.5. A stored 0.05 is a number and is clamped to 0.2.
  const ratio = isReady && Number.isFinite(stored) ? clampSplitRatio(stored as number) : 0.5;
  const percent = ratio * 100;
  const splitter = useSplitter({
    panels: [{ defaultSize: 50, min: minRatio * 100, max: maxRatio * 100 }, { defaultSize: 50 }],
    sizes: [percent, 100 - percent],
    // The splitter counts in percent and the preference in fractions: a first size of 65 is stored
    // as 0.65. The second size is not kept, as it is the remainder.
    onSizeChange: ([designs]) => setRatio(Number(designs) / 100),
    orientation: isStacked ? 'vertical' : 'horizontal',
    step: 5,
    shiftStep: 5,
    resetOnDoubleClick: false,
    enabled: isReady,
  });
  // Measuring the width and moving the divider both need the same element, so their two refs are
  // merged into one.
  const paneRef = useMergedRef(pane, splitter.ref);
  const testCasesId = useId();
  // The id is that of the test case section, which has tabIndex -1 so that it can take the focus
  // from a link or script without being a tab stop. With the test cases hidden the context gets
  // null, since there is no target then. The memo keeps the context value the same between
  // renders.
  const afterCanvas = useMemo(
    () => ({ id: testCasesId, label: t('workspace.testcases.skipTo') }),
    [testCasesId, t],
  );

  return (
    <div ref={paneRef} className="vostrel-workspace__split" data-stacked={isStacked || undefined}>
      <section
        className="vostrel-workspace__pane"
        data-panel-type="design"
        aria-label={t('desktopDashboard.designs')}
        style={{ flexGrow: testcaseVisible ? ratio : 1 }}
      >
        <AfterCanvasContext value={testcaseVisible ? afterCanvas : null}>
          <DesignPanel />
        </AfterCanvasContext>
      </section>
      {testcaseVisible && (
        <>
          {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: the splitter makes it a separator */}
          <div
            {...splitter.getHandleProps({ index: 0 })}
            className="vostrel-workspace__divider"
            aria-label={t(isReady ? 'workspace.resizePanels' : 'common.loading')}
            aria-orientation={isStacked ? 'horizontal' : 'vertical'}
            data-design-selection-preserve
            // Otherwise everything that the pointer crosses would react to it.
            onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          />
          <section
            id={testCasesId}
            tabIndex={-1}
            className="vostrel-workspace__pane"
            data-panel-type="testcase"
            aria-label={t('desktopWorkspace.cases')}
            data-design-selection-preserve
            style={{ flexGrow: 1 - ratio }}
          >
            <TestcasePanel key={preferenceScope} />
          </section>
        </>
      )}
    </div>
  );
}
