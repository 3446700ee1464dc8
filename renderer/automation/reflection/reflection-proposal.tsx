import { Alert, Badge, Group, Text } from '@mantine/core';
import type { ReflectionPreview } from '../../core/data/mobile-runs/reflection-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { StatusChange } from './status-change.tsx';

/** What the record and its steps would say afterwards. */
export function ReflectionProposal({ preview }: { preview: ReflectionPreview }) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-desktop-reflection-review__proposal">
      <Group gap="sm">
        <Text fw={600}>
          <StatusChange {...preview} />
        </Text>
        <Text size="xs" c="dimmed">
          {t('desktopReflection.version', { version: String(preview.expectedRecordStatusVersion) })}
        </Text>
      </Group>
      <ol className="vostrel-desktop-reflection-review__steps">
        {preview.steps.map((step) => (
          <li key={step.id}>
            <Text size="sm" lang={writtenLanguage(step.title ?? '')}>
              {step.title || step.id}
            </Text>
            <Badge variant="light" color={step.newStatus === 'FAILED' ? 'red' : 'gray'}>
              <StatusChange {...step} />
            </Badge>
          </li>
        ))}
      </ol>
      {!preview.canApply && <Alert color="yellow">{t('desktopReflection.readOnly')}</Alert>}
    </section>
  );
}
