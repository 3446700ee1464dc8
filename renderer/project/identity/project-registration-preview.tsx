/*
 * Draws the chosen logo beside the title typed so far, purely from the preview it is given.
 */
import { Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectPicture } from './project-picture.tsx';
import type { RegistrationPreview } from './registration-preview.ts';

type Props = { preview: RegistrationPreview };

/** What the header shows while a project is being registered. */
export function ProjectRegistrationPreview({ preview }: Props) {
  const { t } = useTranslation();
  // A title of nothing but spaces becomes empty here and gets the dimmed placeholder, just like a
  // missing one. Otherwise the trimmed text is shown.
  const title = preview.title.trim();
  return (
    <div className="vostrel-shell-project__preview">
      <ProjectPicture src={preview.logoUrl} alt={t('desktopLogo.preview')} size={40} />
      <Text fw={700} size="lg" truncate c={title ? undefined : 'dimmed'}>
        {title || t('desktopWorkspace.projectNamePlaceholder')}
      </Text>
    </div>
  );
}
