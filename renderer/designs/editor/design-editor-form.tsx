import { Box, Button, Checkbox, Group, Image, Textarea, TextInput, Title } from '@mantine/core';
import { useMergedRef } from '@mantine/hooks';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { Controller, useController } from 'react-hook-form';
import { notePlace } from '../../core/controls/focus/held-focus.ts';
import { DESIGN_BULK_UPLOAD_LIMIT } from '../../core/data/designs/design-images.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { mergeEntries } from '../../core/data/writes/rebase-change.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignTagPicker } from '../tags/design-tag-picker.tsx';
import type { TypedTag } from '../tags/design-tag-picker-props.ts';
import {
  type DesignImage,
  type DesignValues,
  designFormSchema,
  NO_DESIGN,
  NO_IMAGE,
  valuesOf,
} from './design-form-values.ts';
import { DesignImagePanel } from './design-image-panel.tsx';
import { type UploadImage, useImageIntake } from './use-image-intake.ts';
import './design-editor.css';

export type DesignEditorFormProps = {
  layout?: 'stacked' | 'split';
  projectId: string;
  /** The design as it is known now; absent for a new one. */
  design?: Design;
  /** Saves the form, or a list of designs made of several files. */
  onSave?: (
    designs: DesignValues[],
    options: { keepOpen: boolean; onCreated?: (count: number) => void },
  ) => Promise<void>;
  /** Saves a design while the form takes the next one. */
  onSaveInPassing?: (design: DesignValues) => void;
  /** Saves the changed fields of a design; rejects when it was refused. */
  onUpdate?: (change: Partial<DesignValues>, seen: DesignValues) => Promise<Design>;
  /** Called once everything that was typed is stored. */
  onUpdated?: () => void;
  onUploadImage: UploadImage;
  onCancel?: () => void;
  isLoading?: boolean;
  keepAdding?: boolean;
  onKeepAddingChange?: (keepAdding: boolean) => void;
  maxUploadFiles?: number;
  onBusyChange?: (isBusy: boolean) => void;
};

const nobody = () => {};
const nothing = async () => {};

export function DesignEditorForm(props: DesignEditorFormProps) {
  const { layout = 'stacked', projectId, design, onUploadImage, onCancel, isLoading = false } = props;
  const { onSave = nothing, onSaveInPassing = nobody, onUpdate, onUpdated } = props;
  const { keepAdding = false, onKeepAddingChange, maxUploadFiles = DESIGN_BULK_UPLOAD_LIMIT } = props;
  const { t } = useTranslation();
  const isCreating = design === undefined;
  const capacity = Math.max(0, Math.floor(maxUploadFiles));

  const [isReading, setIsReading] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  const [isTagPending, setIsTagPending] = useState(false);
  const stored = design ? valuesOf(design) : NO_DESIGN;
  const { form, record, messageOf } = useKeptForm({
    name: `design:${projectId}:${design?.id ?? 'new'}`,
    resolver: schemaResolver(designFormSchema),
    stored,
    merges: { tagIds: mergeEntries },
  });
  const { field: image } = useController({ control: form.control, name: 'image' });
  const { errors, isDirty } = form.formState;
  const typedTag = useRef<TypedTag>(null);

  const isStored = isSaving || isLoading;
  const intake = useImageIntake({
    capacity,
    disabled: isTagPending || isStored,
    onUploadImage,
    readTagIds: () => form.getValues('tagIds'),
    onImage: image.onChange,
    saveAll: (designs, { hasFailures, onCreated }) => {
      // What was typed meanwhile belongs to a design of its own.
      const { title, description } = form.getValues();
      return onSave(designs, { keepOpen: hasFailures || Boolean(title || description), onCreated });
    },
  });
  const isHeld = isStored || isReading || intake.isProcessing || isTagPending;
  useReportedFlag(isHeld, props.onBusyChange ?? nobody);

  const titleField = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (isCreating) titleField.current?.focus();
  }, [isCreating]);

  const hasAdded = useRef(false);
  const save = async (values: DesignValues, isStillThere: () => boolean) => {
    if (onUpdate) {
      const send = async (change: Partial<DesignValues>, seen: DesignValues) =>
        valuesOf(await onUpdate(change, seen));
      if (await record.save(values, send)) onUpdated?.();
    } else if (keepAdding) {
      onSaveInPassing(values);
      hasAdded.current = true;
      form.reset(NO_DESIGN);
      if (isStillThere()) titleField.current?.focus();
    } else await awaitSuccess(onSave([values], { keepOpen: false }));
  };
  const isSubmitted = useRef(false);
  async function submitOnce(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The second press of a hasty Enter finds the form already empty for the next design.
    if (isSubmitted.current || isHeld || (hasAdded.current && !isDirty)) return;
    isSubmitted.current = true;
    const isStillThere = notePlace();
    if (await (typedTag.current?.choose() ?? true)) {
      setIsSaving(true);
      await form.handleSubmit((values) => save(values, isStillThere))();
      setIsSaving(false);
    }
    isSubmitted.current = false;
  }

  const labelOf = (field: string) => t(field === 'image' ? 'designs.image' : `common.${field as 'title'}`);

  // Whoever changes a design goes on typing; a new one is about to close.
  const isClosing = isLoading || (isSaving && isCreating);
  const titleInput = form.register('title', typedTitle);
  const titleRef = useMergedRef(titleInput.ref, titleField);
  const imagePanel = (
    <DesignImagePanel
      intake={intake}
      imageUrl={image.value.imageUrl}
      onRemove={() => image.onChange(NO_IMAGE)}
      isCreating={isCreating}
      capacity={capacity}
      disabled={isTagPending || isStored}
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
          readOnly={isClosing}
          error={messageOf(errors.title)}
          {...titleInput}
          ref={titleRef}
        />
        <Textarea
          label={t('common.description')}
          placeholder={t('designs.descriptionPlaceholder')}
          autosize
          minRows={layout === 'split' ? 6 : 3}
          readOnly={isClosing}
          {...form.register('description')}
        />
        <Controller
          control={form.control}
          name="tagIds"
          render={({ field, fieldState }) => (
            <DesignTagPicker
              typedTag={typedTag}
              projectId={projectId}
              value={field.value}
              onChange={field.onChange}
              onPendingChange={setIsTagPending}
              disabled={isClosing || intake.isProcessing}
              error={messageOf(fieldState.error)}
            />
          )}
        />
        {layout === 'stacked' && imagePanel}
        <Group className="vostrel-design-editor__actions" justify="flex-end" data-stays="below">
          {record.conflicts.length > 0 && (
            <Box w="100%">
              <FieldConflicts record={record} labelOf={labelOf} textOf={showValue} />
            </Box>
          )}
          {isCreating && onKeepAddingChange && (
            <Checkbox
              mr="auto"
              label={t('designs.keepAdding')}
              checked={keepAdding}
              onChange={(event) => onKeepAddingChange(event.currentTarget.checked)}
            />
          )}
          {onCancel && (
            <Button variant="default" disabled={isHeld} onClick={onCancel}>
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

function showValue(value: unknown) {
  if (typeof value === 'string') return value;
  const { imageUrl } = value as DesignImage;
  return imageUrl && <Image h={64} w="auto" src={imageUrl} alt="" />;
}
