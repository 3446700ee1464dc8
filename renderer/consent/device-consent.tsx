import { IconDeviceMobile } from '@tabler/icons-react';
import commonTexts from '../../shared/catalogs/common.json';
import consentTexts from '../../shared/catalogs/device-consent.json';
import type { DeviceConsentDetails } from '../../shared/contracts/channels/consent-bridge.ts';
import type { ConsentPurpose } from '../../shared/contracts/devices/automation-consent.ts';
import { ConsentDialog } from './consent-dialog.tsx';
import './device-consent.css';
import type { QuestionProps } from './show-question.tsx';
import { Subject } from './subject.tsx';
import { Warning } from './warning.tsx';

const block = 'vostrel-device-consent';

/** The text that lists what each purpose does on the device. */
const actionsOf = {
  inspect: 'deviceConsent.inspect',
  worker: 'deviceConsent.worker',
  discovery: 'deviceConsent.discovery',
  'discovery-recovery': 'deviceConsent.recovery',
  'discovery-waiting-recovery': 'deviceConsent.waiting',
  'design-capture': 'deviceConsent.design-capture',
} as const satisfies Record<ConsentPurpose, keyof typeof consentTexts>;

/** Says what will happen on a device, what may change there and what may remain. */
export function DeviceConsent({ details, onAnswer }: QuestionProps<DeviceConsentDetails>) {
  const { deviceName, request } = details;
  const { purpose, platform, language } = request;
  const t = (key: keyof typeof consentTexts) => consentTexts[key][language];
  return (
    <ConsentDialog
      block={block}
      title={t('deviceConsent.title')}
      labels={{
        check: t('deviceConsent.check'),
        refuse: commonTexts['common.cancel'][language],
        allow: t('deviceConsent.allow'),
      }}
      onAnswer={onAnswer}
    >
      <Subject
        className={`${block}__target`}
        icon={IconDeviceMobile}
        name={deviceName}
        identifiers={[request.appName, request.appId]}
      />
      <section className={`${block}__actions`}>
        <h2 className={`${block}__heading`}>{t('deviceConsent.actions')}</h2>
        <Lines text={t(actionsOf[purpose])} />
        {purpose === 'discovery' && <p className={`${block}__privacy`}>{t('deviceConsent.privacy')}</p>}
      </section>
      {purpose !== 'discovery-recovery' && (
        <>
          <section className={`${block}__changes`}>
            <h2 className={`${block}__heading`}>{t('deviceConsent.changes')}</h2>
            <Lines text={t(`deviceConsent.${platform}`)} />
          </section>
          <Warning className={`${block}__remaining`}>
            <h2 className={`${block}__heading`}>{t('deviceConsent.remainingTitle')}</h2>
            <Lines text={t('deviceConsent.remaining')} />
          </Warning>
        </>
      )}
    </ConsentDialog>
  );
}

/** Texts that list something hold one item a line. */
function Lines({ text }: { text: string }) {
  return (
    <ul className={`${block}__list`}>
      {text.split('\n').map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
}
