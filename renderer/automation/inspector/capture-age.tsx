/*
 * Counts down to the expiry of a capture with a bar and a label. An interval renews the current
 * time each second, and both values are worked out from it on each render, so a delayed tick
 * causes no drift.
 */
import { Progress, Text } from '@mantine/core';
import { useEffect, useState } from 'react';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const secondMs = 1000;

/** Shows how long a capture can still be used. */
export function CaptureAge({ timestamp, expiresAt }: Pick<ScreenCapture, 'timestamp' | 'expiresAt'>) {
  const { t } = useTranslation();
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const clock = setInterval(() => setNow(Date.now()), secondMs);
    return () => clearInterval(clock);
  }, []);
  const leftMs = Math.max(0, expiresAt - now);
  // With a lifetime of 60000 ms and 14500 ms left, the label says 15 and the bar stands at about
  // 24 percent. From 10 seconds on it is orange.
  const seconds = Math.ceil(leftMs / secondMs);
  const label = t('desktopInspector.expires', { seconds });
  return (
    <div className="vostrel-desktop-inspector__age">
      <Progress
        value={(leftMs / (expiresAt - timestamp)) * 100}
        color={seconds > 10 ? undefined : 'orange'}
        size="sm"
        transitionDuration={secondMs}
        aria-label={label}
      />
      <Text size="xs" c="dimmed">
        {label}
      </Text>
    </div>
  );
}
