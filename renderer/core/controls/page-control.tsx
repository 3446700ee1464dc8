import { Pagination } from '@mantine/core';
import { useTranslation } from '../language/use-translation.ts';

type Props = {
  /** Undefined until the list has been read. */
  totalPages: number | undefined;
  page: number;
  onChange: (page: number) => void;
  disabled?: boolean;
};

/** Leads through the pages of a list that has several. A page that can't be read can be left this way too. */
export function PageControl({ totalPages = 0, page, onChange, disabled }: Props) {
  const { t } = useTranslation();
  const total = Math.max(totalPages, page);
  if (total <= 1) return null;
  return (
    <Pagination
      size="sm"
      total={total}
      value={page}
      onChange={onChange}
      disabled={disabled}
      getControlProps={(control) => ({
        'aria-label': t(control === 'next' ? 'desktopWorkspace.loadMore' : 'desktopWorkspace.previous'),
      })}
      getItemProps={(item) => ({ 'aria-current': item === page ? 'page' : undefined })}
    />
  );
}
