/*
 * Lays out a QA analysis from top to bottom: a notice that the figures are estimates, the summary,
 * two score bars beside the risk factors and missing areas, then the recommendations and the
 * techniques. It only draws what it is given and keeps no state. Colours come from levelColor,
 * which falls back to gray for a level it does not know.
 */
import { Alert, Badge, Paper, Text, Title } from '@mantine/core';
import type { QaAnalysis } from '../../core/data/ai-cases/ai-analysis-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';
import { BulletLines } from './bullet-lines.tsx';
import { levelColor } from './levels.ts';
import { ScoreBar } from './score-bar.tsx';

/**
 * Empty lists are treated in two ways. Risk factors, missing areas and recommendations keep their
 * heading and say that there is nothing, while the techniques disappear together with their
 * heading.
 */
export function QaAnalysisResult({ analysis }: { analysis: QaAnalysis }) {
  // The level of the risk colours the summary, the bar of the risk score and the badge of the
  // factors, so these three agree. Each recommendation is coloured by its own priority instead,
  // and the bar for coverage is blue whatever its score.
  const { summary, risk, coverage, recommendations, techniques } = analysis;
  const { t } = useTranslation();
  // Shared by all the cards here, so that they look alike. The const assertion keeps values such
  // as 'md' as literal types instead of widening them to string. Where a card also needs a key,
  // that is given apart from the spread.
  const card = { withBorder: true, p: 'md', radius: 'md', className: analysisPart('card') } as const;
  return (
    <>
      <Alert color="blue">{t('testcases.aiAnalysis.qa.estimateNotice')}</Alert>
      <Alert color={levelColor(risk.level)} title={t('testcases.aiAnalysis.qa.summary')}>
        {summary}
      </Alert>
      <div className={analysisPart('columns')}>
        <ScoreBar
          label={t('testcases.aiAnalysis.qa.riskScore')}
          score={risk.score}
          color={levelColor(risk.level)}
        />
        <ScoreBar label={t('testcases.aiAnalysis.qa.coverageScore')} score={coverage.score} color="blue" />
        <Paper {...card}>
          <div className={analysisPart('row')}>
            <Title order={4} size="h6">
              {t('testcases.aiAnalysis.qa.riskFactors')}
            </Title>
            <Badge variant="light" color={levelColor(risk.level)}>
              {t(`testcases.aiAnalysis.risk.${risk.level}`)}
            </Badge>
          </div>
          <BulletLines lines={risk.factors} />
          {risk.factors.length === 0 && <Text size="sm">{t('testcases.aiAnalysis.empty')}</Text>}
        </Paper>
        <Paper {...card}>
          <Title order={4} size="h6">
            {t('testcases.aiAnalysis.qa.missingAreas')}
          </Title>
          <BulletLines lines={coverage.missingAreas} />
          {coverage.missingAreas.length === 0 && (
            <Text size="sm">{t('testcases.aiAnalysis.qa.noMissingAreas')}</Text>
          )}
        </Paper>
      </div>
      <Title order={4} size="h6">
        {t('testcases.aiAnalysis.qa.recommendations')}
      </Title>
      {recommendations.length === 0 && <Text size="sm">{t('testcases.aiAnalysis.empty')}</Text>}
      {recommendations.map(({ priority, title, reason }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a result never changes, and titles may be alike.
        <Paper key={index} {...card}>
          <div className={analysisPart('row')}>
            <Badge variant="light" color={levelColor(priority)}>
              {t(`testcases.aiAnalysis.priority.${priority}`)}
            </Badge>
            <Text size="sm" fw={600}>
              {title}
            </Text>
          </div>
          <Text size="sm">{reason}</Text>
        </Paper>
      ))}
      {techniques.length > 0 && (
        <>
          <Title order={4} size="h6">
            {t('testcases.aiAnalysis.qa.techniques')}
          </Title>
          {techniques.map(({ technique, name, reason }) => (
            <Paper key={technique} {...card}>
              <Text size="sm" fw={600}>
                {name}
              </Text>
              <Text size="sm">{reason}</Text>
            </Paper>
          ))}
        </>
      )}
    </>
  );
}
