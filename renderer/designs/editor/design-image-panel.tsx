import { Alert, Button, Group, Image, Loader, Progress, Stack, Text, Title } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { IconClipboard, IconPhotoPlus, IconTrash } from '@tabler/icons-react';
import { useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { type FileRejection, useDropzone } from 'react-dropzone';
import { useObjectUrl } from '../../core/controls/images/use-object-url.ts';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { DESIGN_IMAGE_PREPARATION, DESIGN_IMAGE_TYPES } from '../../core/data/designs/design-images.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useClipboardImage } from './use-clipboard-image.ts';
import type { BulkUploadProgress, ImageIntake } from './use-image-intake.ts';

const part = (name: string) => `vostrel-design-editor__${name}`;
const accept = Object.fromEntries(DESIGN_IMAGE_TYPES.map((type) => [type, []]));
const maxSize = DESIGN_IMAGE_PREPARATION.sourceMaxBytes;

type Props = {
  intake: ImageIntake;
  imageUrl: string | null;
  onRemove: () => void;
  isCreating: boolean;
  capacity: number;
  disabled: boolean;
  onReadingChange: (isReading: boolean) => void;
};

export function DesignImagePanel(props: Props) {
  const { intake, imageUrl, onRemove, isCreating, capacity, disabled, onReadingChange } = props;
  const { t } = useTranslation();
  const panel = useRef<HTMLDivElement>(null);
  const { paste, isReading } = useClipboardImage(intake.take);
  const pendingUrl = useObjectUrl(intake.pending);
  const shownUrl = pendingUrl ?? imageUrl;
  const isClosed = disabled || intake.isProcessing || (isCreating && capacity === 0);
  useEffect(() => onReadingChange(isReading), [isReading, onReadingChange]);
  useAnnouncement(intake.isProcessing ? t('designs.uploading') : undefined);

  return (
    <Stack ref={panel} gap="sm" className={part('image-panel')}>
      <Group justify="space-between">
        <Title order={3} size="h5">
          {t('designs.image')}
        </Title>
        <Button
          variant="default"
          size="xs"
          leftSection={<IconClipboard size={16} aria-hidden />}
          loading={isReading}
          disabled={isClosed}
          onClick={() => void paste()}
        >
          {t('designs.pasteClipboard')}
        </Button>
      </Group>
      {shownUrl ? (
        <div className={part('preview')}>
          <Image src={shownUrl} alt={t('designs.previewAlt')} fit="contain" className={part('picture')} />
          {intake.isProcessing ? (
            <div className={part('overlay')}>
              <Loader size="sm" />
              <Text size="sm">{t('designs.uploading')}</Text>
            </div>
          ) : (
            <Button
              className={part('remove')}
              variant="default"
              size="xs"
              leftSection={<IconTrash size={16} aria-hidden />}
              disabled={disabled}
              onClick={() => {
                flushSync(onRemove);
                // The button has gone with the image.
                panel.current?.querySelector<HTMLElement>(`.${part('drop-zone')}`)?.focus();
              }}
            >
              {t('common.delete')}
            </Button>
          )}
        </div>
      ) : (
        <ImageDropZone intake={intake} isCreating={isCreating} capacity={capacity} disabled={isClosed} />
      )}
      {intake.progress && <BulkProgress progress={intake.progress} isMoving={intake.isProcessing} />}
      {intake.failures.length > 0 && (
        <Alert
          color="orange"
          className={part('failures')}
          title={t('designs.bulkUpload.partial', { failed: intake.failures.length })}
        >
          {intake.failures.map(({ fileName, message }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two files may have one name, and the list never moves.
            <Text key={index} size="sm">{`${fileName}: ${message}`}</Text>
          ))}
        </Alert>
      )}
    </Stack>
  );
}

/** Each file of several is refused for their number where one is wanted. */
const refusals = [
  ['file-too-large', 'designs.optimization.sourceTooLarge'],
  ['file-invalid-type', 'api.error.file.typeInvalid'],
  ['too-many-files', 'designs.oneImage'],
] as const;

type ZoneProps = Pick<Props, 'intake' | 'isCreating' | 'capacity' | 'disabled'>;

function ImageDropZone({ intake, isCreating, capacity, disabled }: ZoneProps) {
  const { t } = useTranslation();
  const refuse = ([first]: FileRejection[]) => {
    const codes = first?.errors.map(({ code }) => code) ?? [];
    const reason =
      refusals.find(([code]) => codes.includes(code))?.[1] ?? ('api.error.file.typeInvalid' as const);
    notifications.show({ color: 'red', title: t('common.error'), message: t(reason) });
  };
  const zone = useDropzone({
    accept,
    maxSize,
    multiple: isCreating,
    disabled,
    onDropAccepted: (files) => void intake.take(files),
    onDropRejected: refuse,
  });
  const limit =
    capacity === 0
      ? t('designs.bulkUpload.capacityReached')
      : t('designs.bulkUpload.limit', { limit: capacity });
  return (
    <div
      {...zone.getRootProps({ role: 'button', 'aria-label': t('designs.image'), 'aria-disabled': disabled })}
      className={`${part('drop-zone')} mantine-focus-auto`}
      data-dragging={zone.isDragActive || undefined}
    >
      <input {...zone.getInputProps({ 'aria-hidden': true })} />
      {intake.isProcessing ? (
        <>
          <Loader size="sm" />
          <Text size="sm">{t('designs.optimization.processing')}</Text>
          <Text size="xs" c="dimmed">
            {intake.progress?.currentFileName}
          </Text>
        </>
      ) : (
        <>
          <IconPhotoPlus size={32} aria-hidden />
          <Text size="sm">{t('designs.dropzone')}</Text>
          {[t('designs.fileHelp'), t('designs.optimization.gifNotice'), isCreating && limit].map(
            (line) =>
              line && (
                <Text key={line} size="xs" c="dimmed">
                  {line}
                </Text>
              ),
          )}
        </>
      )}
    </div>
  );
}

function BulkProgress({ progress, isMoving }: { progress: BulkUploadProgress; isMoving: boolean }) {
  const { t } = useTranslation();
  const { step, completed, currentFileName: fileName, failed, succeeded, total } = progress;
  const title = fileName
    ? t(step === 'upload' ? 'designs.bulkUpload.current' : 'designs.bulkUpload.creating', {
        current: completed + 1,
        fileName,
        total,
      })
    : t('designs.bulkUpload.complete', { total: succeeded + failed });
  const counts = t('designs.bulkUpload.counts', { succeeded, failed });
  useAnnouncement(fileName ? undefined : `${title} ${counts}`);
  const share = completed / total / 2 + (step === 'upload' ? 0 : 0.5);
  return (
    <Stack gap={4} className={part('progress')}>
      <Text size="sm">{title}</Text>
      <Text size="xs" c="dimmed">
        {counts}
      </Text>
      <Progress
        value={fileName ? share * 100 : 100}
        animated={isMoving}
        color={failed > 0 ? 'orange' : 'violet'}
        aria-label={title}
      />
    </Stack>
  );
}
