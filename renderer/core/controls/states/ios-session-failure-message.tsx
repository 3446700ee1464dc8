import { Stack, Text } from '@mantine/core';
import { IosSessionFailureCode } from '../../../../shared/contracts/devices/ios-session-failure.ts';
import { useTranslation } from '../../language/use-translation.ts';

type Props = {
  /** Shows nothing for a code that is no such failure. */
  code: unknown;
  /** Set when it is not certain that the device was left as it was. */
  cleanupUnconfirmed?: boolean;
  className?: string;
};

/** Says why an iOS device could not be automated and what to do about it. */
export function IosSessionFailureMessage({ code, cleanupUnconfirmed, className = '' }: Props) {
  const { t } = useTranslation();
  const known = IosSessionFailureCode.safeParse(code);
  if (!known.success) return null;
  return (
    <Stack gap={4} className={`vostrel-ios-session-failure ${className}`.trimEnd()}>
      <Text size="sm" fw={600} className="vostrel-ios-session-failure__reason">
        {t(`iosSessionFailure.${known.data}.reason`)}
      </Text>
      <Text size="sm" className="vostrel-ios-session-failure__help">
        {t(`iosSessionFailure.${known.data}.help`)}
      </Text>
      {cleanupUnconfirmed && (
        <Text size="sm" className="vostrel-ios-session-failure__cleanup">
          {t('iosSessionFailure.cleanupUnconfirmed')}
        </Text>
      )}
    </Stack>
  );
}
