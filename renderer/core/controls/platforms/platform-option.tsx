import { CheckIcon } from '@mantine/core';
import type { TestPlatform } from '../../data/milestones/milestone-records.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { PlatformIcon, platformLabels } from './platforms.tsx';

export function PlatformOption({ platform, isPicked }: { platform: TestPlatform; isPicked: boolean }) {
  const { t } = useTranslation();
  return (
    <span className="vostrel-shared-platform-select__option-row">
      <span className="vostrel-shared-platform-select__option-content">
        <PlatformIcon platform={platform} />
        <span className="vostrel-shared-platform-select__option-label">{t(platformLabels[platform])}</span>
      </span>
      {isPicked && <CheckIcon size={12} />}
    </span>
  );
}
