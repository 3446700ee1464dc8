/*
 * Lets a user pick a picture file through a styled button that stands in for a hidden file input.
 * The button's click opens the input's chooser, and the input's change event hands one file to the
 * caller.
 */
import { Button } from '@mantine/core';
import { useRef } from 'react';
import { PROJECT_LOGO_LIMITS } from '../../core/data/projects/project-logo.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  disabled: boolean;
  onChoose: (file: File) => void;
  classNames?: { input?: string; button?: string };
};

export function LogoFileButton({ disabled, onChoose, classNames = {} }: Props) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={input}
        className={classNames.input}
        type="file"
        hidden
        accept={PROJECT_LOGO_LIMITS.types.join(',')}
        aria-label={t('desktopLogo.choose')}
        disabled={disabled}
        onChange={({ currentTarget }) => {
          // Must come before the reset below, which empties the input's list; the file taken out
          // here stays usable. A missing or empty list gives undefined.
          const [file] = currentTarget.files ?? [];
          // Otherwise choosing the same file once more would change nothing.
          currentTarget.value = '';
          // The `accept` list only guides the chooser, so a file of another type can still arrive
          // here.
          if (file) onChoose(file);
        }}
      />
      <Button
        className={classNames.button}
        variant="default"
        size="xs"
        disabled={disabled}
        onClick={() => input.current?.click()}
      >
        {t('desktopLogo.choose')}
      </Button>
    </>
  );
}
