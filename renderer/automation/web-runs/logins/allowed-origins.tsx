import { List, Text } from '@mantine/core';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

/** Names every site on which a script may have the stored login typed; colleagues can change both. */
export function AllowedOrigins({ environment }: { environment: WebEnvironment }) {
  const { t } = useTranslation();
  return (
    <div className="vostrel-web-credentials__origins">
      <Text size="sm">{t('webCredentials.origins')}</Text>
      <List size="sm" withPadding>
        {environment.allowedOrigins.map((origin) => (
          <List.Item key={origin}>{origin}</List.Item>
        ))}
      </List>
    </div>
  );
}
