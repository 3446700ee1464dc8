/*
 * Draws one device of the list: platform icon, label with an optional description, a badge for the
 * session state and a check mark on the chosen one. It holds no state and handles no clicks; the
 * list wraps it in the option that does.
 */
import { Badge, CheckIcon, Text } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { MobilePlatformIcon } from '../mobile-platform-icon.tsx';
import type { DeviceOption } from './device-option.ts';

type Props = { option: DeviceOption; isSelected: boolean; showSessionState: boolean };

export function DeviceOptionRow({ option, isSelected, showSessionState }: Props) {
  const { t } = useTranslation();
  // The state is optional. Without this default the badge would look up a text under the key
  // 'deviceSelect.session.undefined'.
  const { platform, label, description, sessionState = 'UNKNOWN' } = option;
  return (
    <span className="vostrel-shared-device-select__option">
      <MobilePlatformIcon platform={platform} />
      <span className="vostrel-shared-device-select__option-text">
        <Text span size="sm" lineClamp={2}>
          {label}
        </Text>
        {description && (
          <Text span size="xs" c="dimmed">
            {description}
          </Text>
        )}
      </span>
      {showSessionState && (
        <Badge variant="light" size="sm" color={sessionState === 'CONNECTED' ? 'teal' : 'gray'}>
          {t(`deviceSelect.session.${sessionState}`)}
        </Badge>
      )}
      {isSelected && <CheckIcon size={12} />}
    </span>
  );
}
