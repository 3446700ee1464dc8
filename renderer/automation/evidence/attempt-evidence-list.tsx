import { Text, Title } from '@mantine/core';
import type { QueryKey } from '@tanstack/react-query';
import type { EvidenceApi } from '../../core/data/mobile-runs/use-attempt-evidence.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './attempt-evidence.css';
import { EvidenceFiles } from './evidence-files.tsx';

type Props = {
  api: EvidenceApi;
  /** The beginning of the cache key, which names the account and the run. */
  scopeKey: QueryKey;
  attemptId: string;
  /** Whether the attempt has ended: its last files come right after that. */
  isOver?: boolean;
  enabled: boolean;
};

/** The files that an attempt left behind. Each is compared with the service's record before anybody sees it. */
export function AttemptEvidenceList({ enabled, ...source }: Props) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-mobile-evidence__root">
      <div>
        <Title order={4} size="h5">
          {t('mobileEvidence.title')}
        </Title>
        <Text size="xs" c="dimmed">
          {t('mobileEvidence.notice')}
        </Text>
      </div>
      {enabled ? (
        // What was fetched for one attempt must not show up with another.
        <EvidenceFiles key={JSON.stringify([source.scopeKey, source.attemptId])} {...source} />
      ) : (
        <Text size="sm">{t('mobileEvidence.online')}</Text>
      )}
    </section>
  );
}
