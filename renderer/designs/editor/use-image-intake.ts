import { notifications } from '@mantine/notifications';
import { useRef, useState } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { DesignImagePreparationError, formatMegabytes } from '../../core/data/designs/design-images.ts';
import {
  type OptimizedDesignImage,
  optimizeDesignImage,
} from '../../core/data/designs/optimize-design-image.ts';
import type { StoredFile } from '../../core/data/files/file-references.ts';
import { sha256Base64 } from '../../core/data/files/file-uploads.ts';
import { patiently, repeatPassing } from '../../core/data/writes/repeat-passing.ts';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isFinalFailure } from '../../core/transport/is-final-failure.ts';
import {
  type DesignImage,
  DesignsUnsavedError,
  type DesignValues,
  fileTitle,
  fitTitle,
} from './design-form-values.ts';

/** All files are uploaded first, then each becomes a design. */
export type BulkUploadProgress = {
  step: 'upload' | 'create';
  /** Of this step, as is the total. */
  completed: number;
  /** None once everything is done. */
  currentFileName?: string;
  failed: number;
  succeeded: number;
  total: number;
};

export type BulkUploadFailure = { fileName: string; message: string };

export type UploadImage = (file: File, options: { suppressErrorModal: boolean }) => Promise<StoredFile>;

type Options = {
  capacity: number;
  disabled: boolean;
  onUploadImage: UploadImage;
  readTagIds: () => string[];
  onImage: (image: DesignImage) => void;
  saveAll: (
    designs: DesignValues[],
    options: { hasFailures: boolean; onCreated: (count: number) => void },
  ) => Promise<void>;
};

const preparationFailures: Record<DesignImagePreparationError['code'], MessageKey> = {
  source_too_large: 'designs.optimization.sourceTooLarge',
  decode_failed: 'designs.optimization.decodeFailed',
  optimization_failed: 'designs.optimization.failed',
};

/** Takes image files in: one becomes the form's image, several become a design each. */
export function useImageIntake(options: Options) {
  const { capacity, disabled, onUploadImage, readTagIds, onImage, saveAll } = options;
  const { t, language } = useTranslation();
  const isRunning = useRef(false);
  const [isProcessing, setIsProcessing] = useState(false);
  const [pending, setPending] = useState<File | null>(null);
  const [progress, setProgress] = useState<BulkUploadProgress>();
  const [failures, setFailures] = useState<BulkUploadFailure[]>([]);
  /** The images of an import in which some failed, by their files, of which the user may choose all again. */
  const known = useRef(new Map<string, DesignImage>());

  const describe = (error: unknown) =>
    error instanceof DesignImagePreparationError
      ? t(preparationFailures[error.code])
      : describeApiError(error, language).message;

  /** Answers whether the image is stored. */
  async function takeOne(source: File): Promise<boolean> {
    setProgress(undefined);
    try {
      const image = await optimizeDesignImage(source);
      setPending(image.file);
      if (image.optimized) tellOptimized(image);
      const { url, key } = await onUploadImage(image.file, { suppressErrorModal: false });
      onImage({ imageUrl: url, imageKey: key });
      return true;
    } catch (error) {
      // The upload has shown its own failure.
      if (error instanceof DesignImagePreparationError)
        notifications.show({ color: 'red', title: t('common.error'), message: describe(error) });
      return false;
    } finally {
      setPending(null);
    }
  }

  function tellOptimized({ originalBytes, file, flattenedAnimation }: OptimizedDesignImage): void {
    const sizes = { before: formatMegabytes(originalBytes), after: formatMegabytes(file.size) };
    notifications.show({
      color: 'blue',
      title: t('designs.optimization.completeTitle'),
      message: t(
        flattenedAnimation ? 'designs.optimization.completeGif' : 'designs.optimization.complete',
        sizes,
      ),
    });
  }

  async function takeMany(files: File[]): Promise<void> {
    const failed: BulkUploadFailure[] = [];
    const stored: { fileName: string; content: string; design: DesignValues }[] = [];
    const showUpload = (completed: number) =>
      setProgress({
        step: 'upload',
        completed,
        currentFileName: files[completed]?.name,
        failed: failed.length,
        succeeded: stored.length,
        total: files.length,
      });
    const showCreation = (succeeded: number, currentFileName = stored[succeeded]?.fileName) =>
      setProgress({
        step: 'create',
        completed: succeeded,
        currentFileName,
        failed: failed.length,
        succeeded,
        total: stored.length,
      });

    showUpload(0);
    // A service that stays away is waited for once, not at each of some hundred files: nobody can leave meanwhile.
    let pauses = patiently;
    for (const [index, source] of files.entries()) {
      const fileName = source.name;
      try {
        const { file } = await optimizeDesignImage(source);
        const content = `${fileName} ${await sha256Base64(file)}`;
        const upload = async (): Promise<DesignImage> => {
          const { url, key } = await onUploadImage(file, { suppressErrorModal: true });
          return { imageUrl: url, imageKey: key };
        };
        // By the same image the service recognises a design that it has stored already.
        const image = known.current.get(content) ?? (await repeatPassing(upload, pauses));
        known.current.delete(content);
        pauses = patiently;
        const title = fitTitle(t('designs.defaultTitle', { fileName: fileTitle(fileName) }));
        const design = { title, description: '-', tagIds: readTagIds(), image };
        stored.push({ fileName, content, design });
      } catch (error) {
        if (!(error instanceof DesignImagePreparationError || isFinalFailure(error))) pauses = [];
        failed.push({ fileName, message: describe(error) });
      }
      if (index + 1 < files.length || stored.length === 0) showUpload(index + 1);
    }
    setFailures([...failed]);
    if (stored.length === 0) return;
    showCreation(0);
    try {
      await saveAll(
        stored.map(({ design }) => design),
        { hasFailures: failed.length > 0, onCreated: showCreation },
      );
    } catch (error) {
      const [savedCount, cause] =
        error instanceof DesignsUnsavedError ? [error.savedCount, error.cause] : [0, error];
      const message = describe(cause);
      failed.push(...stored.slice(savedCount).map(({ fileName }) => ({ fileName, message })));
      setFailures([...failed]);
      showCreation(savedCount, '');
    }
    if (failed.length > 0) for (const { content, design } of stored) known.current.set(content, design.image);
  }

  /** Answers whether a single image is stored. */
  async function take(files: readonly File[]): Promise<boolean> {
    if (files.length === 0 || disabled || isRunning.current) return false;
    const title = t('designs.bulkUpload.limitTitle');
    if (capacity === 0) {
      notifications.show({ color: 'orange', title, message: t('designs.bulkUpload.capacityReached') });
      return false;
    }
    if (files.length > capacity) {
      const message = t('designs.bulkUpload.limitExceeded', { limit: capacity, selected: files.length });
      notifications.show({ color: 'orange', title, message });
    }
    isRunning.current = true;
    setIsProcessing(true);
    setFailures([]);
    try {
      const [first] = files;
      if (files.length === 1 && first) return await takeOne(first);
      await takeMany(files.slice(0, capacity));
      return false;
    } finally {
      isRunning.current = false;
      setIsProcessing(false);
    }
  }

  return { take, isProcessing, pending, progress, failures };
}

export type ImageIntake = ReturnType<typeof useImageIntake>;
