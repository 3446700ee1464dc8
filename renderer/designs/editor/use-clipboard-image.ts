import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { imageFileFromClipboard } from '../../core/data/designs/design-images.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const refusals = ['NotAllowedError', 'SecurityError'];

/** Reads an image from the clipboard; `take` answers whether it has been stored. */
export function useClipboardImage(take: (files: File[]) => Promise<boolean>) {
  const { t } = useTranslation();
  const [isReading, setIsReading] = useState(false);

  async function read(): Promise<File | undefined> {
    try {
      const file = await imageFileFromClipboard(await navigator.clipboard.read());
      if (!file)
        notifications.show({
          color: 'orange',
          title: t('designs.clipboardNoImage.title'),
          message: t('designs.clipboardNoImage.description'),
        });
      return file;
    } catch (error) {
      const isRefused = error instanceof DOMException && refusals.includes(error.name);
      notifications.show(
        isRefused
          ? {
              color: 'orange',
              title: t('designs.clipboardPermission.title'),
              message: t('designs.clipboardPermission.description'),
            }
          : { color: 'red', title: t('common.error'), message: t('designs.clipboardReadFailed') },
      );
      return undefined;
    }
  }

  async function paste(): Promise<void> {
    if (isReading) return;
    if (!navigator.clipboard?.read) {
      const message = t('designs.clipboardUnsupported');
      notifications.show({ color: 'orange', title: t('common.error'), message });
      return;
    }
    setIsReading(true);
    try {
      const file = await read();
      if (file && (await take([file])))
        notifications.show({ color: 'green', message: t('designs.clipboardSuccess') });
    } finally {
      setIsReading(false);
    }
  }

  return { paste, isReading };
}
