import { useCallback } from 'react';
import type { FieldError } from 'react-hook-form';
import { translate } from '../errors/translate.ts';
import { useTranslation } from '../language/use-translation.ts';

/**
 * Says what is wrong with a field; a rule or service that names no known text gets a general one, which names the
 * longest text that fits if this one doesn't.
 */
export function useFieldMessage(): (error: FieldError | undefined) => string | undefined {
  const { t, language } = useTranslation();
  return useCallback(
    (error) => {
      if (!error) return undefined;
      const maxLength = error.types?.maxLength;
      const general = maxLength
        ? t('caseScreens.validation.tooLong', { max: Number(maxLength) })
        : t('desktopWorkspace.validation');
      return translate(error.message, general, language);
    },
    [t, language],
  );
}
