import type { ArchivedStep } from '../../core/data/designs/flow-chart-snapshots.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { DesignThumbnail } from '../../testcases/design-picker/design-thumbnail.tsx';
import { TestedStepCard } from '../tested-step-card.tsx';

const part = (name: string) => `vostrel-milestone-archive-drawer__${name}`;

export function ArchivedStepCard({ step, number }: { step: ArchivedStep; number: number }) {
  const { t } = useTranslation();
  const { designTitle, designImageUrl } = step;
  return (
    <TestedStepCard step={step} number={number}>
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
    </TestedStepCard>
  );
}
