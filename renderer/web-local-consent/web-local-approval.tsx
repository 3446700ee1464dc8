/*
 * Asks the user whether a web test run may reach addresses on the local network. The details name
 * the environment and hold a list of requests, drawn as one block per origin with the reason for
 * asking and the addresses behind it. The consent dialog around them supplies the controls and
 * receives the answer callback unchanged; nothing is decided or stored here.
 */
import { IconWorld } from '@tabler/icons-react';
import webTexts from '../../shared/catalogs/desktop-web.json';
import approvalTexts from '../../shared/catalogs/web-local-approval.json';
import type { WebLocalConsentDetails } from '../../shared/contracts/channels/consent-bridge.ts';
import type { LocalApprovalRequest } from '../../shared/contracts/web-runs/web-local-approvals.ts';
import { ConsentDialog } from '../consent/consent-dialog.tsx';
import type { QuestionProps } from '../consent/show-question.tsx';
import { Subject } from '../consent/subject.tsx';
import { Warning } from '../consent/warning.tsx';
import './web-local-approval.css';

const block = 'vostrel-web-local-approval';
/**
 * Both catalogs are read as one. Should a key stand in both, the text of the approval catalog
 * wins, as it is spread last.
 */
const texts = { ...webTexts, ...approvalTexts };

/**
 * The type check ties this to the contract: a new reason without a text, or a key that neither
 * catalog has, fails to compile.
 */
const reasonTexts = {
  FIRST_USE: 'desktopWeb.localFirstApproval',
  NEW_ADDRESS: 'desktopWeb.localNewAddress',
  ENVIRONMENT_CHANGED: 'desktopWeb.localEnvironmentChanged',
} as const satisfies Record<LocalApprovalRequest['reason'], keyof typeof texts>;

/** Names every address of the local network that a web test run is about to reach. */
export function WebLocalApproval({ details, onAnswer }: QuestionProps<WebLocalConsentDetails>) {
  const { environment, requests, language } = details;
  // The language comes with the details of the question and not from a translation hook, so this
  // component needs no language context of its own.
  const t = (key: keyof typeof texts) => texts[key][language];
  return (
    <ConsentDialog
      block={block}
      title={t('desktopWeb.localTitle')}
      labels={{
        check: t('webLocalApproval.check'),
        refuse: t('desktopWeb.deny'),
        allow: t('desktopWeb.allow'),
      }}
      onAnswer={onAnswer}
    >
      <Subject
        className={`${block}__environment`}
        icon={IconWorld}
        label={t('webLocalApproval.environment')}
        name={environment.name}
        identifiers={[environment.id]}
      />
      <Warning className={`${block}__description`}>{t('desktopWeb.localDescription')}</Warning>
      {requests.map(({ origin, reason, addresses }) => (
        <section key={origin} className={`${block}__destination`}>
          <h2 className={`${block}__origin`}>{origin}</h2>
          <p className={`${block}__reason`}>{t(reasonTexts[reason])}</p>
          <h3 className={`${block}__addresses-label`}>{t('webLocalApproval.addresses')}</h3>
          <ul className={`${block}__addresses`}>
            {addresses.map((address) => (
              <li key={address}>{address}</li>
            ))}
          </ul>
        </section>
      ))}
    </ConsentDialog>
  );
}
