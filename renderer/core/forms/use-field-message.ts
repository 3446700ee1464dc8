import { useCallback } from 'react';
import type { FieldError } from 'react-hook-form';
import { translate } from '../errors/translate.ts';
import { useTranslation } from '../language/use-translation.ts';

/** Says what is wrong with a field; a rule or service that names no known text gets a general one. */
export function useFieldMessage(): (error: FieldError | undefined) => string | undefined {
  const { t, language } = useTranslation();
  return useCallback(
    (error) => error && translate(error.message, t('desktopWorkspace.validation'), language),
    [t, language],
  );
}
