/*
 * Switches between a button that shows the project's title and a small form that edits it,
 * depending on whether a draft exists. Opening copies the stored title into the draft, and typing
 * changes only the draft's text. Saving sends the new title along with the one the user started
 * from, so that a change made by somebody else can come back as `ChangedMeanwhile`. The draft then
 * takes their title as its new base and stays open. Leaving drops the draft, and the button
 * returns.
 */
import { Button, TextInput, UnstyledButton } from '@mantine/core';
import { IconPencil } from '@tabler/icons-react';
import { type FormEvent, type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { API_ERROR_KEYS } from '../../core/errors/api-error-keys.ts';
import { ChangedMeanwhile, offerChoice } from '../../core/errors/changed-meanwhile.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import { projectTitleSchema, titleMaxLength } from '../project-form.ts';
import './identity.css';

type Props = {
  projectId: string;
  onEditingChange: (editing: boolean) => void;
};

type Draft = {
  text: string;
  /** The stored title as the user saw it. */
  title: string;
  /** That title is somebody else's, stored while the user was typing. */
  isTheirs?: boolean;
};

/**
 * Stands outside the component so that it stays the same function. React calls a new ref callback
 * after each render, which would select the whole text again at every key press. On unmounting it
 * gets null.
 */
const selectText = (input: HTMLInputElement | null) => input?.select();

/** The project's title in the header, which its managers edit in place. */
export function ProjectTitleForm({ projectId, onEditingChange }: Props) {
  const { t } = useTranslation();
  const { project, canManage } = useProjectPermission(projectId);
  const update = useUpdateProject();
  // The callback reads `isDirty` and `draft`, which are declared below, so it may run only after
  // this render has passed them. An unchanged draft is not kept.
  const kept = useKeptWork<Draft>(`title ${projectId}`, (): Draft | undefined =>
    isDirty ? draft : undefined,
  );
  // A kept draft opens the form at once, with both its text and the title it was based on.
  const [draft, setDraft] = useState<Draft | undefined>(kept);
  const [isInvalid, setIsInvalid] = useState(false);
  const titleButton = useRef<HTMLButtonElement>(null);
  const isSaving = update.isPending;
  // Compares with the title the draft started from, not with the project's current one, so reading
  // the project again while the user types does not alter the answer.
  const isDirty = draft !== undefined && draft.text !== draft.title;
  useReportedFlag(draft !== undefined, onEditingChange);
  useUnsavedWork(isDirty);

  const startEditing = () => {
    if (!project.data) return;
    const { title } = project.data;
    setDraft({ text: title, title });
  };

  const type = (text: string) => {
    // A draft that is already gone stays gone; typing can't open the form.
    setDraft((started) => started && { ...started, text });
    setIsInvalid(false);
  };

  const leave = () => {
    // The button exists only while there is no draft. Without the immediate render its ref would
    // still be null below, and the focus would still be in the form instead of having fallen back
    // to the body.
    flushSync(() => {
      setDraft(undefined);
      setIsInvalid(false);
    });
    // An answer may come late. Whoever is elsewhere by then, even at a heading, would open the title with a blank and
    // rename the project by what they type.
    if (document.activeElement === document.body) titleButton.current?.focus();
  };

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (!draft || !project.data || !canManage || isSaving) return;
    const checked = projectTitleSchema.safeParse({ title: inOneForm(draft.text) });
    if (!checked.success) return setIsInvalid(true);
    const { title } = checked.data;
    // Both sides are brought into one form first, so a difference that `inOneForm` evens out
    // closes the editor without a request. After a conflict, the base is the other person's title,
    // so typing exactly that one also just closes.
    if (title === inOneForm(draft.title)) return leave();
    const endChoice = offerChoice();
    try {
      // The newest project data is sent as seen, except for the title, which is the one the user
      // started from. With the newest title here, somebody else's rename would pass for one the
      // user knew of.
      await update.mutateAsync({ seen: { ...project.data, title: draft.title }, change: { title } });
      leave();
    } catch (error) {
      // Suppose the user turned "Atlas" into "Atlas 2" while somebody stored "Orion". The draft
      // keeps the text "Atlas 2", takes "Orion" as its title and shows the notice, and the next
      // save names "Orion" as seen. The text is still current, as the field is read-only while
      // saving. Other errors leave the draft as it is.
      if (error instanceof ChangedMeanwhile)
        setDraft({ ...draft, title: `${error.theirs.title}`, isTheirs: true });
    } finally {
      // Runs on each outcome, so what `offerChoice` began never outlasts the save.
      endChoice();
    }
  };

  const answerKey = (event: KeyboardEvent) => {
    // While an input method is composing, Escape belongs to it and must not throw the draft away.
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    // Keeps the key from handlers further out, even during a save, when it does nothing here.
    event.stopPropagation();
    if (!isSaving) leave();
  };

  if (!draft) {
    const title = project.data?.title ?? t('desktopWorkspace.selectProject');
    return (
      <UnstyledButton
        ref={titleButton}
        className="vostrel-shell-project__title"
        aria-label={t('desktopDashboard.editTitle', { title })}
        title={title}
        disabled={!canManage}
        onClick={startEditing}
      >
        <span className="vostrel-shell-project__title-text">{title}</span>
        <IconPencil className="vostrel-shell-project__title-icon" size={16} aria-hidden />
      </UnstyledButton>
    );
  }
  const theirs = draft.isTheirs && t('desktopWorkspace.notStoredChanged', { theirs: draft.title });
  // An invalid title takes precedence over the notice of a conflict. Typing clears the first, and
  // the notice shows again.
  const message = isInvalid ? t(API_ERROR_KEYS.projectNameRequired) : theirs;
  return (
    <form className="vostrel-shell-project__editor" noValidate onSubmit={save} onKeyDown={answerKey}>
      <TextInput
        ref={selectText}
        className="vostrel-shell-project__input"
        classNames={{ error: 'vostrel-shell-project__input-error' }}
        size="xs"
        aria-label={t('desktopWorkspace.name')}
        maxLength={titleMaxLength}
        value={draft.text}
        error={message}
        readOnly={isSaving}
        onChange={(event) => type(event.currentTarget.value)}
      />
      <SubmitButton size="xs" loading={isSaving} disabled={!canManage}>
        {t('common.save')}
      </SubmitButton>
      <Button variant="default" size="xs" disabled={isSaving} onClick={leave}>
        {t('common.cancel')}
      </Button>
    </form>
  );
}
