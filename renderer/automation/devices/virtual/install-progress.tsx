import { Progress, Text } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  /** In percent; null while it is unknown. */
  progress: number | null;
  className: string;
};

export function InstallProgress({ progress, className }: Props) {
  const { t } = useTranslation();
  const percent = progress === null ? null : Math.min(100, Math.max(0, progress));
  const label =
    percent === null
      ? t('deviceInstall.progressUnknown')
      : t('deviceInstall.progress', { percent: Math.round(percent * 10) / 10 });
  return (
    <div className={className}>
      <Text size="xs" c="dimmed">
        {label}
      </Text>
      <Progress value={percent ?? 100} animated={percent === null} aria-label={label} />
    </div>
  );
}
