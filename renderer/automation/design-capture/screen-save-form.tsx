import { Alert, Button, TextInput } from '@mantine/core';
import { type FormEvent, useRef, useState } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from '../../designs/tags/design-tag-picker.tsx';
import type { TypedTag } from '../../designs/tags/design-tag-picker-props.ts';
import type { LiveCapture } from './use-capture-session.ts';
import type { useScreenSaving } from './use-screen-saving.ts';

const maxTitleLength = 200;

export type ScreenSaveFormProps = {
  projectId: string;
  capture: LiveCapture;
  saving: ReturnType<typeof useScreenSaving>;
  title: string;
  /** Undefined brings back the name that the dialog offers. */
  onTitleChange: (title: string | undefined) => void;
  tagIds: string[];
  onTagsChange: (tagIds: string[]) => void;
};

/** Saves the screen as a design, with a name and tags. */
export function ScreenSaveForm({ projectId, capture, saving, title, tagIds, ...props }: ScreenSaveFormProps) {
  const { t } = useTranslation();
  const { phase, session, frame } = capture;
  const [isNameMissing, setIsNameMissing] = useState(false);
  const [isTagPending, setIsTagPending] = useState(false);
  const typedTag = useRef<TypedTag>(null);
  const chosenTags = useRef(tagIds);
  const isLocked = saving.isSaving || phase !== 'live';

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (isLocked || !frame || isTagPending) return;
    const name = title.trim();
    setIsNameMissing(!name);
    if (!name || !(await (typedTag.current?.choose() ?? true))) return;
    if (await saving.save({ session, frame }, name, chosenTags.current)) props.onTitleChange(undefined);
  };

  return (
    <form noValidate onSubmit={submit} className="vostrel-desktop-design-capture__form">
      <TextInput
        data-autofocus
        required
        label={t('designCapture.designTitle')}
        value={title}
        onChange={({ currentTarget }) => props.onTitleChange(currentTarget.value)}
        // Typing replaces the offered name.
        onFocus={({ currentTarget }) => currentTarget.select()}
        maxLength={maxTitleLength}
        disabled={isLocked}
        error={isNameMissing && !title.trim() && t('designCapture.titleRequired')}
      />
      <div className="vostrel-desktop-design-capture__tags">
        <DesignTagPicker
          projectId={projectId}
          value={tagIds}
          onChange={(ids) => {
            chosenTags.current = ids.toSorted();
            props.onTagsChange(chosenTags.current);
          }}
          typedTag={typedTag}
          onPendingChange={setIsTagPending}
          disabled={isLocked}
        />
      </div>
      {saving.failure && (
        <Alert color="red" role="alert">
          {t(saving.failure)}
        </Alert>
      )}
      <Button type="submit" loading={saving.isSaving} disabled={phase !== 'live' || !frame || isTagPending}>
        {t('designCapture.save')}
      </Button>
    </form>
  );
}
