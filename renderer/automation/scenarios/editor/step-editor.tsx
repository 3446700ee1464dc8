/*
 * Puts the step list and the add button next to the details of the selected step, with the given
 * children below those. List and details work on the same `edits`, so a selection made in one
 * shows in the other. Step shortcuts are caught on the surrounding section before any inner
 * element sees them. Adding has one path for button and key, which checks `canAdd` and then moves
 * the focus into the new step.
 */
import { Button, Text, Title } from '@mantine/core';
import { IconPlus } from '@tabler/icons-react';
import type { KeyboardEvent, ReactNode } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { MAX_SCENARIO_STEPS } from '../../../core/data/scenarios/scenario-draft.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { StepDetails } from './step-details.tsx';
import { element } from './steps/editor-classes.ts';
import { pressStepKey, stepShortcuts } from './steps/step-keys.ts';
import { StepList } from './steps/step-list.tsx';
import type { ScenarioEditorState } from './use-scenario-editor.ts';

type Props = {
  editor: ScenarioEditorState;
  /**
   * Gets the id of the step that the secret is for.
   */
  onManageSecrets: (stepId: string) => void;
  /** Stands below the details. */
  children: ReactNode;
};

/**
 * The list of steps beside the details of the selected one. The shortcuts work in both. Users write on while a version is
 * stored, which holds the steps as they were.
 */
export function StepEditor({ editor, onManageSecrets, children }: Props) {
  const { t } = useTranslation();
  const { work, edits, place, tcSteps, faults, actions } = editor;
  const { steps, appId } = work.draft;
  // `tcSteps` is undefined as long as the steps of the test case aren't known, which is not the
  // same as an empty list: only the empty list brings up the `empty` hint below.
  const hasTcSteps = tcSteps !== undefined && tcSteps.length > 0;
  const canAdd = place.isReady && hasTcSteps && steps.length < MAX_SCENARIO_STEPS;
  // In order of precedence, as only the first that applies is shown. With no steps in the draft,
  // two in the test case and no app, the first two fail and `chooseApp` shows.
  const hints: [boolean, MessageKey][] = [
    [steps.length > 0, 'desktopScenario.keys'],
    [tcSteps?.length === 0, 'desktopScenario.empty'],
    [hasTcSteps && !appId, 'desktopScenario.chooseApp'],
  ];
  const hint = hints.find(([applies]) => applies)?.[1];

  const add = () => {
    // The button is disabled by itself, but Control+Enter gets here without it.
    if (!canAdd) return;
    edits.add();
    // The edit also selects the new step, so the field meant is the one in its details. The name
    // is the `data-field` that `StepFields` sets.
    actions.focusField('tcStepId');
  };
  // Runs in the capture phase. A shortcut that is handled here goes no further, so neither the
  // list nor the details act on it a second time.
  const press = (event: KeyboardEvent) => {
    // Handled before the fields, which use the arrow keys themselves.
    pressStepKey(event, edits, add);
  };
  return (
    <section className={element('steps')} onKeyDownCapture={press}>
      <div className={element('step-overview')}>
        <div className={element('step-heading')}>
          <Title order={3} size="h6">
            {t('desktopScenario.steps', { count: steps.length })}
          </Title>
          <Button
            size="xs"
            variant="light"
            leftSection={<IconPlus size={16} aria-hidden />}
            aria-keyshortcuts={stepShortcuts.add}
            disabled={!canAdd}
            onClick={add}
          >
            {t('desktopScenario.add')}
          </Button>
        </div>
        <div className={element('listed-steps')}>
          <StepList
            steps={steps}
            selectedId={work.selectedId}
            faults={faults}
            edits={edits}
            onEdit={actions.focusFirstField}
          />
          {hint && (
            <Text size="xs" c="dimmed">
              {t(hint)}
            </Text>
          )}
        </div>
      </div>
      <div className={element('step-side')}>
        <StepDetails editor={editor} canAdd={canAdd} onManageSecrets={onManageSecrets} />
        {children}
      </div>
    </section>
  );
}
