import type {
  ConsentBridge,
  WebLocalConsentDetails,
} from '../../shared/contracts/channels/consent-bridge.ts';
import { showQuestion } from '../consent/show-question.tsx';
import { WebLocalApproval } from './web-local-approval.tsx';

declare const webLocalConsent: ConsentBridge<WebLocalConsentDetails>;

void showQuestion(webLocalConsent, ({ language }) => language, WebLocalApproval);
