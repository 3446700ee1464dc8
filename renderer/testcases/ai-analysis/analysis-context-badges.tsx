/*
 * Turns the counts of an analysis context into a row of badges.
 */
import { Badge } from '@mantine/core';
import type { AiAnalysisContext } from '../../core/data/ai-cases/ai-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';

/**
 * Each name is both a field of the context and the end of a message key, so a new kind needs both.
 * A count of 0 still gets its badge.
 */
const kinds = ['testCases', 'steps', 'designs', 'rules'] as const;

/** How much the service has examined. */
export function AnalysisContextBadges({ context }: { context: AiAnalysisContext }) {
  const { t } = useTranslation();
  return (
    <div className={analysisPart('row')}>
      {kinds.map((kind) => (
        <Badge key={kind} variant="light" color="gray">
          {t(`testcases.aiAnalysis.context.${kind}`, { count: context[kind] })}
        </Badge>
      ))}
    </div>
  );
}
