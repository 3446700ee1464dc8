import { Button, Group } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  text: string | null;
  disabled: boolean;
  onAnswer: (accepted: boolean) => void;
};

/** A licence that has to be accepted before a tool is installed. */
export function InstallLicense({ text, disabled, onAnswer }: Props) {
  const { t } = useTranslation();
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse, only what has the focus can be scrolled. */}
      <pre className="vostrel-desktop-device-install__license" tabIndex={0}>
        {text}
      </pre>
      <Group gap="xs">
        <Button disabled={disabled} onClick={() => onAnswer(true)}>
          {t('deviceInstall.accept')}
        </Button>
        <Button variant="default" disabled={disabled} onClick={() => onAnswer(false)}>
          {t('deviceInstall.decline')}
        </Button>
      </Group>
    </>
  );
}
