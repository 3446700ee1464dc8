import { Table, Text, UnstyledButton } from '@mantine/core';
import { useReturnFocus } from '../core/controls/focus/remembered-screens.tsx';
import { useTranslation } from '../core/language/use-translation.ts';
import { writtenLanguage } from '../core/language/written-language.ts';
import './titled-cell.css';

type Props = { id: string; title: string; description: string };

/** What a row of a table is about. Its title is the button that keys press; the row handles the click. */
export function TitledCell({ id, title, description }: Props) {
  const { t } = useTranslation();
  const button = useReturnFocus<HTMLButtonElement>(id);
  return (
    <Table.Td className="vostrel-titled-cell">
      <UnstyledButton ref={button} className="vostrel-titled-cell__title" lang={writtenLanguage(title)}>
        {title}
      </UnstyledButton>
      <Text size="xs" c="dimmed" truncate title={description} lang={writtenLanguage(description)}>
        {description || t('common.noDescription')}
      </Text>
    </Table.Td>
  );
}
