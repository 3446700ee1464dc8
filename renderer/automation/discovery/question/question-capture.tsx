/*
 * Renders the captured screen a question refers to, or a status text in its place. A preview frame
 * is shown only if it may be seen, is the very capture the question names and has not failed to
 * load. Otherwise `absence` picks the text that says why there is no picture.
 */
import { Text, Title } from '@mantine/core';
import { useId, useState } from 'react';
import type { DiscoveryPreview } from '../../../../shared/contracts/discovery/discovery-preview.ts';
import type { DiscoveryQuestion } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  question: DiscoveryQuestion;
  preview: DiscoveryPreview | null | undefined;
  isLoading: boolean;
};

/** The screen that a question is about. No other screen replaces it, as that might show something protected. */
export function QuestionCapture({ question, preview, isLoading }: Props) {
  const { t, language } = useTranslation();
  // Holds the reference of the capture that failed instead of a flag, so a question with another
  // capture gets a fresh attempt.
  const [failedRef, setFailedRef] = useState<string>();
  const titleId = useId();

  const { promptKey, sourceCaptureRef } = question;
  const isProtected = promptKey === 'appDiscovery.wait.privacy';
  const frame = preview?.frame;
  // For a privacy question, only a frame made for the user's own review may appear.
  const isAllowed = !isProtected || frame?.purpose === 'USER_REVIEW';
  // Without the check for undefined, a question that names no capture would match a missing frame,
  // as both references would be undefined.
  const isMeant = sourceCaptureRef !== undefined && frame?.captureRef === sourceCaptureRef;
  const capture = isAllowed && isMeant && failedRef !== sourceCaptureRef ? frame : undefined;

  // Protection comes first: a protected screen is reported as such even while a preview is
  // loading.
  const absence = () => {
    if (isProtected) return 'captureProtected';
    return isLoading ? 'captureLoading' : 'captureUnavailable';
  };
  return (
    <section className="vostrel-discovery-interaction__screen" aria-labelledby={titleId}>
      <Title order={3} size="h5" id={titleId}>
        {t('appDiscovery.wait.screenTitle')}
      </Title>
      {capture ? (
        <>
          <img
            src={capture.dataUrl}
            alt={t('appDiscovery.wait.screenTitle')}
            className="vostrel-discovery-interaction__image"
            onError={() => setFailedRef(sourceCaptureRef)}
          />
          {capture.purpose === 'USER_REVIEW' && (
            <Text size="xs" c="dimmed">
              {t('appDiscovery.wait.localCapture')}
            </Text>
          )}
          <Text size="xs" c="dimmed">
            {t('appDiscovery.wait.capturedAt', {
              time: formatMoment(language, new Date(capture.capturedAt).toISOString()),
            })}
          </Text>
        </>
      ) : (
        <div role="status" className="vostrel-discovery-interaction__image">
          <Text size="sm" c="dimmed">
            {t(`appDiscovery.wait.${absence()}`)}
          </Text>
        </div>
      )}
    </section>
  );
}
