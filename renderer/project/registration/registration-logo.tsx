import { Alert, Button, Input, Text } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { LogoFileButton } from '../identity/logo-file-button.tsx';
import { ProjectPicture } from '../identity/project-picture.tsx';

type Props = {
  file: File | null;
  /** Present while the file can be shown. */
  previewUrl: string | undefined;
  isInvalid: boolean;
  disabled: boolean;
  onChange: (file: File | null) => void;
};

const part = (name: string) => `vostrel-desktop-project-registration__logo-${name}`;

export function RegistrationLogo({ file, previewUrl, isInvalid, disabled, onChange }: Props) {
  const { t } = useTranslation();
  return (
    <section className="vostrel-desktop-project-registration__logo">
      <Input.Label className={part('label')} labelElement="div">
        {t('desktopLogo.title')}
      </Input.Label>
      <div className={part('content')}>
        <ProjectPicture
          className={part('preview')}
          src={previewUrl}
          alt={t('desktopLogo.preview')}
          size={64}
        />
        <div>
          <div className={part('controls')}>
            <LogoFileButton
              disabled={disabled}
              onChoose={onChange}
              classNames={{ input: part('input'), button: part('choose') }}
            />
            {file && (
              <Button
                className={part('remove')}
                variant="subtle"
                color="gray"
                size="xs"
                disabled={disabled}
                onClick={() => onChange(null)}
              >
                {t('desktopLogo.remove')}
              </Button>
            )}
          </div>
          <Text className={part(file ? 'filename' : 'hint')} size="xs" c="dimmed" mt={6} truncate>
            {file?.name ?? t('desktopLogo.hint')}
          </Text>
        </div>
      </div>
      {isInvalid && (
        <Alert role="alert" className={part('error')} color="red">
          {t('desktopLogo.invalid')}
        </Alert>
      )}
    </section>
  );
}
