import { clamp } from '@mantine/hooks';
import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { useIsNarrow } from '../core/controls/pages/use-is-narrow.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { DesignPanel } from './design-panel.tsx';
import { TestcasePanel } from './testcase-panel.tsx';
import { useStoredPreference } from './use-stored-preference.ts';

const minRatio = 0.2;
const maxRatio = 0.8;
const step = 0.05;
const handleSize = 6;
const widthForColumns = 640;

export const clampSplitRatio = (ratio: number) => clamp(ratio, minRatio, maxRatio);

type Props = { testcaseVisible: boolean; preferenceScope: string; isPreferenceScopeReady: boolean };

/** The designs and their test cases, with a divider that can be moved. */
export function WorkspaceSplitPane(props: Props) {
  const { testcaseVisible, preferenceScope, isPreferenceScopeReady: isReady } = props;
  const { t } = useTranslation();
  const pane = useRef<HTMLDivElement>(null);
  const isStacked = useIsNarrow(pane, widthForColumns);
  const [stored, setRatio] = useStoredPreference(`workspace:fixed-split-ratio:v2:${preferenceScope}`);
  const ratio = isReady && Number.isFinite(stored) ? clampSplitRatio(stored as number) : 0.5;
  const percent = Math.round(ratio * 100);

  function drag(event: PointerEvent<HTMLElement>): void {
    if (!pane.current || !event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const { left, top, width, height } = pane.current.getBoundingClientRect();
    const length = (isStacked ? height : width) - handleSize;
    const position = isStacked ? event.clientY - top : event.clientX - left;
    if (length > 0) setRatio(clampSplitRatio((position - handleSize / 2) / length));
  }

  function press(event: KeyboardEvent): void {
    const targets: Record<string, number> = {
      [isStacked ? 'ArrowUp' : 'ArrowLeft']: ratio - step,
      [isStacked ? 'ArrowDown' : 'ArrowRight']: ratio + step,
      Home: minRatio,
      End: maxRatio,
    };
    const target = targets[event.key];
    if (target === undefined || !isReady) return;
    event.preventDefault();
    setRatio(clampSplitRatio(target));
  }

  return (
    <div ref={pane} className="vostrel-workspace__split" data-stacked={isStacked || undefined}>
      <section
        className="vostrel-workspace__pane"
        data-panel-type="design"
        aria-label={t('desktopDashboard.designs')}
        style={{ flexGrow: testcaseVisible ? ratio : 1 }}
      >
        <DesignPanel />
      </section>
      {testcaseVisible && (
        <>
          {/* biome-ignore lint/a11y/useSemanticElements: a line between texts cannot be moved */}
          <div
            className="vostrel-workspace__divider"
            role="separator"
            tabIndex={isReady ? 0 : -1}
            aria-label={t(isReady ? 'workspace.resizePanels' : 'common.loading')}
            aria-orientation={isStacked ? 'horizontal' : 'vertical'}
            aria-valuenow={percent}
            aria-valuemin={minRatio * 100}
            aria-valuemax={maxRatio * 100}
            aria-disabled={!isReady || undefined}
            data-design-selection-preserve
            onPointerDown={(event) => {
              if (isReady && event.button === 0) event.currentTarget.setPointerCapture(event.pointerId);
            }}
            onPointerMove={drag}
            onKeyDown={press}
          />
          <section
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
