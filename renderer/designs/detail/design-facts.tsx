import { Button, Paper, Stack, Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import type { Design } from '../../core/data/designs/design-records.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

export function DetailCard({
  title,
  aside,
  children,
}: {
  title: string;
  aside?: ReactNode;
  children: ReactNode;
}) {
  return (
    <Paper withBorder p="md" radius="md" className="vostrel-design-detail__card">
      <Stack gap="sm">
        <div className="vostrel-design-detail__card-head">
          <Title order={3} size="h5">
            {title}
          </Title>
          {aside}
        </div>
        {children}
      </Stack>
    </Paper>
  );
}

export function DesignFacts({ design }: { design: Design }) {
  const { t, language } = useTranslation();
  const { createdBy, updatedBy, createdAt, updatedAt } = design;
  const editor = updatedBy ? updatedBy.name || t('common.unknownUser') : t('designs.detail.notRecorded');
  const facts = [
    [t('designs.detail.createdBy'), createdBy.name || t('common.unknownUser')],
    [t('designs.detail.updatedBy'), editor],
    [t('designs.detail.createdAt'), formatMoment(language, createdAt)],
    [t('designs.detail.updatedAt'), formatMoment(language, updatedAt)],
  ];
  return (
    <dl className="vostrel-design-detail__facts">
      {facts.map(([name, value]) => (
        <div key={name}>
          <Text component="dt" size="xs" c="dimmed">
            {name}
          </Text>
          <Text component="dd" size="sm" m={0}>
            {value}
          </Text>
        </div>
      ))}
    </dl>
  );
}

export function FigmaSource({ source }: { source: NonNullable<Design['figmaSource']> }) {
  const { t, language } = useTranslation();
  const date = new Intl.DateTimeFormat(language).format(new Date(source.importedAt));
  return (
    <DetailCard title={t('designs.figmaSource.title')}>
      <div>
        <Text size="sm">{source.fileName}</Text>
        <Text size="sm" c="dimmed">{`${source.pageName} / ${source.nodeName}`}</Text>
        <Text size="xs" c="dimmed">
          {t('designs.figmaSource.importedAt', { date })}
        </Text>
      </div>
      <Button
        component="a"
        href={source.sourceUrl}
        target="_blank"
        rel="noopener noreferrer"
        variant="default"
        size="xs"
      >
        {t('designs.figmaSource.open')}
      </Button>
    </DetailCard>
  );
}
