import type { ConsentBridge, DeviceConsentDetails } from '../../shared/contracts/channels/consent-bridge.ts';
import { DeviceConsent } from './device-consent.tsx';
import { showQuestion } from './show-question.tsx';

declare const automationConsent: ConsentBridge<DeviceConsentDetails>;

void showQuestion(automationConsent, ({ request }) => request.language, DeviceConsent);
