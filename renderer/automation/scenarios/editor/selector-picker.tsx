/*
 * Lets the user choose a step and then pick its element on the captured screen. The chosen step
 * lives in the shared editor state as `targetId`, and the capture panel stays disabled until there
 * is one. A picked element goes straight to `actions.pick`.
 */
import { Select, Text, Title } from '@mantine/core';
import { memo } from 'react';
import { selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { InspectorCapturePanel } from '../../inspector/inspector-capture-panel.tsx';
import { element } from './steps/editor-classes.ts';
import type { ScenarioEditorState } from './use-scenario-editor.ts';

/** Memoised, as typing in the editor must not redraw the captured screen. */
const CapturePanel = memo(InspectorCapturePanel);

type Props = { editor: ScenarioEditorState };

/** Picks the selectors of steps on an app's live screen. */
export function SelectorPicker({ editor }: Props) {
  const { t } = useTranslation();
  // The capture panel gets three functions of `actions` as props. Its memo only helps while these
  // keep their identity.
  const { work, place, saving, targets, targetId, actions, isBusy } = editor;
  // These ids are part of the capture panel's key, along with the app's `updatedAt` and
  // `saving.usedCaptures`. When one of them changes, a new panel is mounted and the old one's
  // state is dropped.
  const { projectId, testCaseId, appId } = work.draft;
  const app = place.app ?? null;
  // Only decides which hint shows while no target is chosen: to choose one, or that the selected
  // step can't be a target yet.
  const canTarget = targets.some(({ value }) => value === work.selectedId);
  return (
    <section className={element('card')} aria-label={t('desktopInspector.applyTarget')}>
      <Title order={3} size="h5">
        {t('desktopInspector.applyTarget')}
      </Title>
      <Text size="xs" c="dimmed">
        {t('desktopInspector.bindingNotice')}
      </Text>
      <Select
        classNames={selectClasses(element('target-step'))}
        label={t('desktopInspector.targetStep')}
        data={targets}
        value={targetId || null}
        onChange={(id) => actions.chooseTarget(id ?? '')}
        clearable
        searchable
        disabled={isBusy}
      />
      <CapturePanel
        key={JSON.stringify([projectId, testCaseId, appId, app?.updatedAt, saving.usedCaptures])}
        app={app}
        onTarget={actions.pick}
        onCaptureChange={actions.setOpenCaptureId}
        disabled={isBusy || !targetId}
        onBusyChange={actions.setIsInspecting}
      />
      {!targetId && (
        <Text size="sm">
          {t(canTarget ? 'desktopInspector.chooseTargetStep' : 'desktopInspector.tcStepRequired')}
        </Text>
      )}
    </section>
  );
}
