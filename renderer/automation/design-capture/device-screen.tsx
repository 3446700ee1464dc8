import { Badge, Group, Loader, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { LiveCapture } from './use-capture-session.ts';

/** The device's screen as it is now, or as it was when the session ended. */
export function DeviceScreen({ phase, session, frame }: LiveCapture) {
  const { t } = useTranslation();
  const isLive = phase === 'live';
  return (
    <section className="vostrel-desktop-design-capture__screen">
      <Group gap="xs" wrap="nowrap">
        <Badge variant="light" color={isLive ? 'green' : 'gray'} flex="none" role="status">
          {t(isLive ? 'designCapture.live' : 'designCapture.finish')}
        </Badge>
        <Text size="sm" truncate title={session.appIdentifier}>
          {session.appIdentifier}
        </Text>
      </Group>
      <div className="vostrel-desktop-design-capture__frame">
        {frame ? (
          // Decoded at once, or the screen would blink between two pictures.
          <img
            src={frame.dataUrl}
            alt={t('designCapture.screenAlt')}
            decoding="sync"
            data-live={isLive}
            className="vostrel-desktop-design-capture__image"
          />
        ) : (
          <Group gap="xs" role="status">
            <Loader size="sm" aria-hidden />
            <Text size="sm">{t('designCapture.waitingFrame')}</Text>
          </Group>
        )}
      </div>
    </section>
  );
}
