/*
 * Renders one numbered step whose title and summary are always visible, while its detail blocks
 * fold out below a text button. The button and the foldable part are tied together by an id, so
 * that assistive technology knows what the button controls.
 */
import { Anchor, Collapse, Text } from '@mantine/core';
import { useDisclosure } from '@mantine/hooks';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { RealDeviceGuideBlocks } from './real-device-guide-blocks.tsx';
import type { GuideStep } from './real-device-guide-steps.ts';

type Props = { number: number; step: GuideStep };

/** One step of the guide: a summary, with details on request. */
export function RealDeviceGuideStep({ number, step }: Props) {
  const { t } = useTranslation();
  // Each step keeps its own state and starts closed, so several can be open at once.
  const [isOpen, { toggle }] = useDisclosure();
  // Serves as the visible text and, with the step's title added, as the accessible name. Without
  // the title, the buttons of all steps would sound the same.
  const toggleText = t(isOpen ? 'realDeviceGuide.details.hide' : 'realDeviceGuide.details.show');
  // Has to be the same on the button and the foldable part. The step's id contains the platform,
  // as in `vostrel-real-device-guide-android-1`.
  const detailsId = `vostrel-real-device-guide-${step.id}`;
  return (
    <li className="vostrel-desktop-real-device-guide__step">
      <span className="vostrel-desktop-real-device-guide__number">{number}</span>
      <div>
        <Text fw={700}>{t(step.title)}</Text>
        <Text size="sm" c="dimmed">
          {t(step.summary)}
        </Text>
        <Anchor
          component="button"
          type="button"
          size="sm"
          aria-label={`${toggleText}: ${t(step.title)}`}
          aria-expanded={isOpen}
          aria-controls={detailsId}
          onClick={toggle}
        >
          {isOpen ? '▾' : '▸'} {toggleText}
        </Anchor>
        <Collapse expanded={isOpen} id={detailsId}>
          <div className="vostrel-desktop-real-device-guide__details">
            <RealDeviceGuideBlocks blocks={step.details} />
          </div>
        </Collapse>
      </div>
    </li>
  );
}
