import { Badge } from '@mantine/core';
import type { ArchivedStep } from '../../core/data/designs/flow-chart-snapshots.ts';
import { STATUS_MESSAGE_KEYS } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { DesignThumbnail } from '../../testcases/design-picker/design-thumbnail.tsx';
import { StepTexts } from '../../testcases/detail/step-texts.tsx';
import { STEP_STATUS_META } from '../../testcases/metadata/step-statuses.ts';

const part = (name: string) => `vostrel-milestone-archive-drawer__${name}`;

export function ArchivedStepCard({ step, number }: { step: ArchivedStep; number: number }) {
  const { t } = useTranslation();
  const { title, status, designTitle, designImageUrl } = step;
  const { color, icon: Icon } = STEP_STATUS_META[status];
  return (
    <article className={part('step')}>
      <header className={part('step-head')}>
        <Badge variant="light" circle size="lg">
          {number}
        </Badge>
        <span className={part('step-title')} lang={writtenLanguage(title)}>
          {title || t('flowChart.stepNumber', { number })}
        </span>
        <Badge variant="light" color={color} leftSection={<Icon size={12} aria-hidden />}>
          {t(STATUS_MESSAGE_KEYS[status])}
        </Badge>
      </header>
      <StepTexts {...step} />
      {designTitle && (
        <div>
          <div className={part('label')}>{t('designs.connected')}</div>
          <div className={part('step-design')}>
            <DesignThumbnail imageUrl={designImageUrl} />
            <span className={part('step-design-title')} lang={writtenLanguage(designTitle)}>
              {designTitle}
            </span>
          </div>
        </div>
      )}
    </article>
  );
}
