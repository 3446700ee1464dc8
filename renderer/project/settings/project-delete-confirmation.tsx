import { useTranslation } from '../../core/language/use-translation.ts';
import { CopyableTitle } from './copyable-title.tsx';

/** Explains what deleting the project means. The title in the text can be copied, as it has to be typed. */
export function ProjectDeleteConfirmation({ title }: { title: string }) {
  const { t } = useTranslation();
  const [before, after] = t('settings.delete.modalDescription').split('{{name}}');
  return (
    <>
      {before}
      <CopyableTitle title={title} />
      {after}
    </>
  );
}
