import { Button, Group } from '@mantine/core';
import type { Paged } from '../core/data/paged.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  page: number;
  /** Undefined while it is read. */
  found: Paged<unknown> | undefined;
  disabled: boolean;
  onChange: (page: number) => void;
};

/** Leads page by page through a list; one that has a single page needs no way. */
export function PageButtons({ page, found, disabled, onChange }: Props) {
  const { t } = useTranslation();
  const hasNext = found?.pagination.hasNext === true;
  if (page === 1 && !hasNext) return null;
  return (
    <Group gap="xs">
      <Button
        variant="default"
        size="xs"
        disabled={disabled || page === 1}
        onClick={() => onChange(page - 1)}
      >
        {t('desktopWorkspace.previous')}
      </Button>
      <Button variant="default" size="xs" disabled={disabled || !hasNext} onClick={() => onChange(page + 1)}>
        {t('desktopWorkspace.loadMore')}
      </Button>
    </Group>
  );
}
