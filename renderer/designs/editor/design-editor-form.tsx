import { Button, Checkbox, Group, Textarea, TextInput, Title } from '@mantine/core';
import { useMergedRef } from '@mantine/hooks';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Controller, useForm } from 'react-hook-form';
import { DESIGN_BULK_UPLOAD_LIMIT } from '../../core/data/designs/design-images.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from '../tags/design-tag-picker.tsx';
import {
  type DesignFormValues,
  type DesignImage,
  type DesignValues,
  designFormSchema,
  NO_IMAGE,
} from './design-form-values.ts';
import { DesignImagePanel } from './design-image-panel.tsx';
import { useDesignQueue } from './use-design-queue.ts';
import { type UploadImage, useImageIntake } from './use-image-intake.ts';
import './design-editor.css';

export type DesignEditorFormProps = {
  layout?: 'stacked' | 'split';
  projectId: string;
  /** Absent for a new one. Another one, or a newer state of it, replaces all that has been typed. */
  design?: Design;
  /** Saves the form, or a list of designs made of several files. */
  onSave: (values: DesignValues | DesignValues[], options: { keepOpen: boolean }) => Promise<void>;
  onUploadImage: UploadImage;
  onCancel?: () => void;
  isLoading?: boolean;
  keepAdding?: boolean;
  onKeepAddingChange?: (keepAdding: boolean) => void;
  maxUploadFiles?: number;
  /** Shows above the buttons, where it moves no field that is being typed into. */
  notice?: ReactNode;
  onDirtyChange?: (isDirty: boolean) => void;
  onBusyChange?: (isBusy: boolean) => void;
};

const nobody = () => {};

const fieldsOf = (design?: Design): DesignFormValues => ({
  title: design?.title ?? '',
  description: design?.description ?? '',
  tagIds: design?.tags.map(({ id }) => id) ?? [],
});

const imageOf = (design?: Design): DesignImage =>
  design ? { imageUrl: design.imageUrl, imageKey: design.imageKey } : NO_IMAGE;

export function DesignEditorForm(props: DesignEditorFormProps) {
  const { layout = 'stacked', projectId, design, onSave, onUploadImage, onCancel, isLoading = false } = props;
  const { keepAdding = false, onKeepAddingChange, maxUploadFiles = DESIGN_BULK_UPLOAD_LIMIT } = props;
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const isCreating = design === undefined;
  const capacity = Math.max(0, Math.floor(maxUploadFiles));

  const start = imageOf(design);
  const [image, setImage] = useState(start);
  const [isReading, setIsReading] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  const [isTagPending, setIsTagPending] = useState(false);
  const form = useForm({
    resolver: schemaResolver(designFormSchema),
    defaultValues: fieldsOf(design),
  });
  const { errors, isDirty } = form.formState;
  useKeptForm(`design:${projectId}:${design?.id ?? 'new'}`, form);

  const queue = useDesignQueue({
    save: (next) => onSave(next, { keepOpen: true }),
    readFields: form.getValues,
    show: ({ imageUrl, imageKey, ...fields }) => {
      form.reset(fields, { keepDefaultValues: true });
      setImage({ imageUrl, imageKey });
    },
  });
  const intake = useImageIntake({
    capacity,
    disabled: isTagPending || isSaving || isLoading || queue.isSaving,
    onUploadImage,
    readTagIds: () => form.getValues('tagIds'),
    onImage: setImage,
    saveAll: (designs, hasFailures) => {
      // What was typed meanwhile belongs to a design of its own.
      const { title, description } = form.getValues();
      return onSave(designs, { keepOpen: hasFailures || Boolean(title || description) });
    },
  });
  const isHeld = isLoading || isReading || intake.isProcessing || isSaving || isTagPending;
  const isBusy = isHeld || queue.isSaving;
  const isImageChanged = image.imageUrl !== start.imageUrl || image.imageKey !== start.imageKey;
  const isUnsaved = isDirty || isImageChanged;
  useUnsavedWork(isUnsaved);
  useReportedFlag(isUnsaved, props.onDirtyChange ?? nobody);
  useReportedFlag(isBusy, props.onBusyChange ?? nobody);

  const titleField = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (isCreating) titleField.current?.focus();
  }, [isCreating]);

  const { reset } = form;
  const shown = useRef(design);
  useEffect(() => {
    if (shown.current === design) return;
    shown.current = design;
    reset(fieldsOf(design));
    setImage(imageOf(design));
    // The button that loaded the newer state is gone, and the focus with it.
    if (document.activeElement === document.body) titleField.current?.focus();
  }, [design, reset]);

  const isSubmitted = useRef(false);
  const submit = form.handleSubmit(async (values) => {
    if (isSubmitted.current || isHeld) return;
    isSubmitted.current = true;
    setIsSaving(true);
    const entered = { ...values, ...image };
    // Whoever saves shows the failure; the form keeps everything for another try.
    if (!keepAdding) await awaitSuccess(onSave(entered, { keepOpen: false }));
    else if (await queue.add(entered)) titleField.current?.focus();
    isSubmitted.current = false;
    setIsSaving(false);
  });
  function submitOnce(event: FormEvent): void {
    event.preventDefault();
    // The second press of a hasty Enter finds the form already empty for the next design.
    if (!queue.isSaving || form.getValues('title')) void submit(event);
  }

  const isStored = isSaving || isLoading;
  const titleInput = form.register('title');
  const titleRef = useMergedRef(titleInput.ref, titleField);
  const imagePanel = (
    <DesignImagePanel
      intake={intake}
      imageUrl={image.imageUrl}
      onRemove={() => setImage(NO_IMAGE)}
      isCreating={isCreating}
      capacity={capacity}
      disabled={isTagPending || isStored || queue.isSaving}
      onReadingChange={setIsReading}
    />
  );
  return (
    <form className="vostrel-design-editor" data-layout={layout} noValidate onSubmit={submitOnce}>
      {layout === 'split' && imagePanel}
      <div className="vostrel-design-editor__fields">
        <Title order={3} size="h5">
          {t('designs.info')}
        </Title>
        <TextInput
          data-autofocus
          label={t('common.title')}
          placeholder={t('designs.titlePlaceholder')}
          readOnly={isStored}
          error={messageOf(errors.title)}
          {...titleInput}
          ref={titleRef}
        />
        <Textarea
          label={t('common.description')}
          placeholder={t('designs.descriptionPlaceholder')}
          autosize
          minRows={layout === 'split' ? 6 : 3}
          readOnly={isStored}
          {...form.register('description')}
        />
        <Controller
          control={form.control}
          name="tagIds"
          render={({ field, fieldState }) => (
            <DesignTagPicker
              presentation="input"
              projectId={projectId}
              value={field.value}
              onChange={field.onChange}
              onPendingChange={setIsTagPending}
              disabled={isStored || intake.isProcessing || queue.isSaving}
              error={messageOf(fieldState.error)}
            />
          )}
        />
        {layout === 'stacked' && imagePanel}
        <Group className="vostrel-design-editor__actions" justify="flex-end">
          {props.notice}
          {isCreating && onKeepAddingChange && (
            <Checkbox
              mr="auto"
              label={t('designs.keepAdding')}
              checked={keepAdding}
              onChange={(event) => onKeepAddingChange(event.currentTarget.checked)}
            />
          )}
          {onCancel && (
            <Button variant="default" disabled={isBusy} onClick={onCancel}>
              {t('common.cancel')}
            </Button>
          )}
          <SubmitButton loading={isStored} disabled={isTagPending || intake.isProcessing}>
            {t(isCreating ? 'designs.save' : 'designs.edit.title')}
          </SubmitButton>
        </Group>
      </div>
    </form>
  );
}
