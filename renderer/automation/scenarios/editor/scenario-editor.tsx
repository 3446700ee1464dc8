/*
 * Lays out the whole scenario editor and connects its parts. `useScenarioEditor` holds the work,
 * the edits and the actions, and its result goes as `editor` to the header, the step editor, the
 * selector picker and the authoring panels, so that they share one state. The form is handed to
 * that hook and to `useSaveKey`, and what they submit goes through `submit`. The picker appears
 * once the place is ready and the draft has a step. The secret dialog is opened by the step
 * editor, which passes up the id of the step it is for.
 */
import { type FormEvent, useId, useRef, useState } from 'react';
import { ignoreEnterInFields } from '../../../core/forms/ignore-enter-in-fields.ts';
import { useSaveKey } from '../../../core/forms/use-save-key.ts';
import { MobileSecretDialog } from '../secrets/mobile-secret-dialog.tsx';
import { AuthoringPanels } from './authoring-panels.tsx';
import { EditorHeader } from './editor-header.tsx';
import { PlaceFields } from './place-fields.tsx';
import { SelectorPicker } from './selector-picker.tsx';
import { element } from './steps/editor-classes.ts';
import './scenario-editor.css';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { StepEditor } from './step-editor.tsx';
import { TrialCard } from './trial-card.tsx';
import { type ScenarioEditorProps, useScenarioEditor } from './use-scenario-editor.ts';
import { VersionChoice } from './version-choice.tsx';

/** Writes the scenario of a test case, step by step. */
export function ScenarioEditor(props: ScenarioEditorProps) {
  const scope = useDesktopScope();
  // The header stands outside the form and gets this id, by which an outside element can be tied
  // to a form.
  const formId = `vostrel-scenario-${useId()}`;
  const form = useRef<HTMLFormElement>(null);
  const editor = useScenarioEditor(props, form);
  useSaveKey(form);
  const { work, edits, place, actions, isBusy } = editor;
  const { draft } = work;
  const { projectId, testCaseId } = draft;

  function submit(event: FormEvent): void {
    // Comes before the checks, so that a refused submit doesn't load a page either.
    event.preventDefault();
    // The submit event of a form in a dialog arrives here, too.
    if (event.target !== event.currentTarget || isBusy) return;
    // Only the button saves an unchanged draft again, as the save key is easily pressed twice.
    const { submitter } = event.nativeEvent as SubmitEvent;
    // `submitter` is null when a script requests the submit without naming a button. The drafts
    // are compared by identity, so a new object with equal contents counts as changed.
    if (submitter || draft !== work.savedDraft) actions.save();
  }

  // The step that the secret dialog is open for; an empty string means that it is closed.
  const [secretStepId, setSecretStepId] = useState('');
  // Looked up anew on every render, so the dialog also closes when the step is removed or gets an
  // action other than `input`.
  const secretStep = draft.steps.find(({ id, action }) => id === secretStepId && action === 'input');

  return (
    <div className={element('root')}>
      <EditorHeader editor={editor} formId={formId} />
      <form
        id={formId}
        ref={form}
        className={element('form')}
        noValidate
        onSubmit={submit}
        // A saved version can't be deleted.
        onKeyDown={ignoreEnterInFields}
      >
        <div className={element('fields')}>
          <PlaceFields
            projectId={projectId}
            testCaseId={testCaseId}
            appId={draft.appId}
            startMode={draft.startMode}
            isBound={draft.expectedAppBuild !== undefined}
            isBusy={isBusy}
            actions={actions}
          />
          <VersionChoice
            projectId={projectId}
            testCaseId={testCaseId}
            versionId={work.versionId}
            isBusy={isBusy}
            actions={actions}
          />
          <StepEditor editor={editor} onManageSecrets={setSecretStepId}>
            <TrialCard
              projectId={projectId}
              testCaseId={testCaseId}
              appId={draft.appId}
              deviceId={work.trialDeviceId}
              runId={work.trialRunId}
              isBusy={isBusy}
              actions={actions}
            />
          </StepEditor>
        </div>
      </form>
      {place.isReady && draft.steps.length > 0 && <SelectorPicker editor={editor} />}
      <AuthoringPanels editor={editor} />
      {editor.installationDialog}
      <MobileSecretDialog
        key={JSON.stringify([scope.serverUrl, scope.userId, projectId])}
        scope={{ ...scope, projectId }}
        opened={secretStep !== undefined}
        onClose={() => setSecretStepId('')}
        onSelect={(valueRef) => {
          // Both fields change in one edit, as the reference takes the place of the typed text:
          // `value: 'abc', valueRef: ''` becomes `value: '', valueRef: 'login'`.
          edits.change(secretStepId, { valueRef, value: '' });
          setSecretStepId('');
        }}
        initialName={secretStep?.valueRef ?? ''}
        enabled={place.access.canAuthor && !isBusy}
      />
    </div>
  );
}
