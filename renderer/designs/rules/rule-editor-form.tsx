/*
 * Collects rules from pasted text or one at a time, lets them be arranged in groups and hands the
 * whole list to onSave. All that is typed or listed lives in one draft, which is also offered for
 * keeping, so that unsaved work can be picked up again. What is shown and saved is not the raw
 * draft but a list derived from it and the current groups. During a save the fields are read-only
 * and the add, convert and save buttons are held back.
 */
import { Badge, Button, Text, Textarea, TextInput, Title } from '@mantine/core';
import { IconClipboard } from '@tabler/icons-react';
import { type FormEvent, useCallback, useMemo, useRef, useState } from 'react';
import { useConfirmDiscard } from '../../core/controls/dialogs/confirm-discard.tsx';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import { RuleEditorGroups } from './rule-editor-groups.tsx';
import {
  addOne,
  addText,
  type EditedRule,
  type GroupName,
  type RuleList,
  withoutLostGroups,
} from './rule-list.ts';
import './rule-editor.css';

type Draft = RuleList & { importText: string; description: string };

const emptyDraft: Draft = { rules: [], tempGroups: [], importText: '', description: '' };

type Props = {
  projectId: string;
  ruleGroups: readonly GroupName[];
  onSave: (list: RuleList) => unknown;
  /** The list is on its way to the service. */
  isLoading: boolean;
};

export function RuleEditorForm({ projectId, ruleGroups, onSave, isLoading }: Props) {
  const { t } = useTranslation();
  const confirmDiscard = useConfirmDiscard();
  // The callback reads draft and isUnsaved, which are declared further down, so it must not be
  // called before this render has got past them. It gives undefined when there is nothing worth
  // keeping.
  const kept: Draft | undefined = useKeptWork(`rule-editor:${projectId}`, (): Draft | undefined =>
    isUnsaved ? draft : undefined,
  );
  // The kept draft matters only for the first render; later values of it are ignored.
  const [draft, setDraft] = useState<Draft>(kept ?? emptyDraft);
  const [isSaving, setIsSaving] = useState(false);
  const importField = useRef<HTMLTextAreaElement>(null);
  const descriptionField = useRef<HTMLInputElement>(null);
  const isBusy = isSaving || isLoading;
  const { importText, description } = draft;
  const { rules, tempGroups } = draft;
  // It depends on the two parts and not on the whole draft, so typing in a field doesn't work the
  // list out again.
  const list = useMemo(
    () => withoutLostGroups({ rules, tempGroups }, ruleGroups),
    [rules, tempGroups, ruleGroups],
  );
  // Spaces alone don't count as typed text, so they neither mark the form as unsaved nor bring up
  // the question before a save.
  const hasTypedText = `${importText}${description}`.trim() !== '';
  const isUnsaved: boolean = hasTypedText || list.rules.length > 0;
  useUnsavedWork(isUnsaved);

  // Merges into the newest draft, so two changes in a row don't overwrite each other.
  const change = (part: Partial<Draft>) => setDraft((current) => ({ ...current, ...part }));

  const paste = async () => {
    // A refused or failed read counts as an empty clipboard, and what is in the field stays.
    const text = await navigator.clipboard.readText().catch(() => '');
    if (!text) return;
    // With everything selected, the inserted text replaces the old content instead of being added
    // to it.
    importField.current?.select();
    // Unlike a new value, this can be undone: Ctrl+Z brings back what was typed.
    document.execCommand('insertText', false, text);
  };

  const convert = () => {
    // The import field is emptied in the same change that adds the rules, so a second click can't
    // add the same text again.
    change({ ...addText(list, ruleGroups, importText), importText: '' });
    descriptionField.current?.focus();
  };

  const addDescription = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (!isBusy)
      setDraft((current) => ({ ...current, ...addOne(current, current.description), description: '' }));
  };

  const arrange = useCallback((next: EditedRule[]) => {
    // With its last rule the whole list leaves the page, and the focus that was in it would be
    // lost.
    if (next.length === 0) descriptionField.current?.focus();
    setDraft((current) => ({ ...current, rules: next }));
  }, []);

  const save = async () => {
    // Set here as well as by the caller's isLoading, so the form is locked from the click until
    // onSave has settled, even if the caller's flag comes later or goes earlier.
    setIsSaving(true);
    try {
      // Only the derived list is sent. Text still in the two fields isn't part of it, which is why
      // saveAll asks first.
      await onSave({ rules: list.rules, tempGroups: list.tempGroups });
    } catch {
      // The caller has told of it; the list stays for another attempt.
    } finally {
      // Runs after a failure too; otherwise the form would stay locked and no other attempt would
      // be possible.
      setIsSaving(false);
    }
  };
  // The dialog closes after the save, so what was typed but not added would be lost.
  const saveAll = () =>
    hasTypedText
      ? confirmDiscard({ messageClass: 'vostrel-rule-editor__message', onDiscard: () => void save() })
      : void save();

  return (
    <div className="vostrel-rule-editor">
      <div>
        <Title order={3} size="h4">
          {t('rules.editor.title')}
        </Title>
        <Text size="sm" c="dimmed">
          {t('rules.editor.guide')}
        </Text>
      </div>
      <div className="vostrel-rule-editor__box">
        <Textarea
          ref={importField}
          label={t('rules.editor.import')}
          description={t('rules.editor.importHelp')}
          placeholder={t('rules.editor.importPlaceholder')}
          autosize
          minRows={4}
          maxRows={8}
          data-autofocus
          readOnly={isBusy}
          value={importText}
          onChange={({ currentTarget }) => change({ importText: currentTarget.value })}
        />
        <div className="vostrel-rule-editor__actions">
          <Button variant="default" leftSection={<IconClipboard size={16} aria-hidden />} onClick={paste}>
            {t('rules.editor.paste')}
          </Button>
          <Button disabled={isBusy || importText.trim() === ''} onClick={convert}>
            {t('rules.editor.convert')}
          </Button>
        </div>
      </div>
      <form className="vostrel-rule-editor__box vostrel-rule-editor__single" onSubmit={addDescription}>
        <TextInput
          ref={descriptionField}
          label={t('rules.editor.addOne')}
          placeholder={t('rules.editor.descriptionPlaceholder')}
          readOnly={isBusy}
          value={description}
          onChange={({ currentTarget }) => change({ description: currentTarget.value })}
        />
        <SubmitButton variant="default" disabled={isBusy}>
          {t('common.add')}
        </SubmitButton>
      </form>
      {list.rules.length > 0 ? (
        <div className="vostrel-rule-editor__list">
          <div className="vostrel-rule-editor__list-header">
            <Title order={3} size="h5">
              {t('rules.editor.list')}
            </Title>
            <Badge variant="default">{t('rules.total', { count: list.rules.length })}</Badge>
          </div>
          <RuleEditorGroups list={list} ruleGroups={ruleGroups} isBusy={isBusy} onChange={arrange} />
        </div>
      ) : (
        <p className="vostrel-rule-editor__empty-group">{t('rules.editor.empty')}</p>
      )}
      <div className="vostrel-rule-editor__save" data-stays="below">
        <Button disabled={list.rules.length === 0} loading={isBusy} onClick={saveAll}>
          {t('rules.editor.saveAll', { count: list.rules.length })}
        </Button>
      </div>
    </div>
  );
}
