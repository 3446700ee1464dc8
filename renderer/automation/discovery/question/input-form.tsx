/*
 * Renders one input per requested field and submits their values together. The typed text lives in
 * `values`, keyed by field id, until the recipient calls `onSent`, which empties it. A submit
 * first checks each field with `isFitting`; if one fails, nothing is sent and the errors appear.
 */
import { PasswordInput, Text, TextInput } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import type {
  DiscoveryInputField,
  DiscoveryQuestion,
} from '../../../../shared/contracts/discovery/discovery-state.ts';
import { SubmitButton } from '../../../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../../../core/forms/unsaved-work.tsx';
import { type Translate, useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import { isFitting, type LocalInputs, longestInput } from './local-input.ts';

/** What a field is called that has no name on the screen. */
const nameOf = (t: Translate, type: DiscoveryInputField['type'], index: number) =>
  type === 'text' || type === 'number'
    ? t('appDiscovery.input.field', { number: index + 1 })
    : t(`appDiscovery.input.type.${type}`);

type Props = {
  interactionRef: string;
  fields: NonNullable<DiscoveryQuestion['inputFields']>;
  disabled: boolean;
  isBusy: boolean;
  /** Calls `onSent` once the values have left the page. */
  onSubmit: (inputs: LocalInputs, onSent: () => void) => void;
};

/** Asks for the values that the app wants on the device's screen, and forgets them once they are sent. */
export function InputForm({ interactionRef, fields, disabled, isBusy, onSubmit }: Props) {
  const { t } = useTranslation();
  // Starts without entries, so a field that was never touched has no key and is read as ''
  // wherever it is used.
  const [values, setValues] = useState<Record<string, string>>({});
  // Set by a submit that was turned down. From then on errors follow the typing, so a field loses
  // its error as soon as its value fits.
  const [isChecked, setIsChecked] = useState(false);
  const isLocked = disabled || isBusy;
  // One non-empty value is enough to count as unsaved work. Emptying `values` after sending ends
  // it.
  useUnsavedWork(Object.values(values).some(Boolean));

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isLocked) return;
    // With a filled optional field and a required one left blank, this is false and neither value
    // is sent.
    const areFitting = fields.every((field) => isFitting(field, values[field.id] ?? ''));
    setIsChecked(!areFitting);
    if (!areFitting) return;
    // The entries are new objects, so a recipient that blanks them does not change `values`. The
    // form's own copy goes only through the callback, and what was typed survives an answer that
    // never got as far as being sent.
    onSubmit(
      fields.map(({ id }) => ({ id, value: values[id] ?? '' })),
      () => setValues({}),
    );
  };

  return (
    <form
      id={`discovery-input-${interactionRef}`}
      noValidate
      autoComplete="off"
      onSubmit={submit}
      className="vostrel-discovery-interaction__form"
    >
      <Text size="sm">{t('appDiscovery.input.privacy')}</Text>
      {fields.map((field, index) => {
        const { id, label, type, required } = field;
        const value = values[id] ?? '';
        const input = {
          label: label ? <span lang={writtenLanguage(label)}>{label}</span> : nameOf(t, type, index),
          required,
          maxLength: longestInput,
          disabled: isLocked,
          value,
          onChange: ({ currentTarget }: { currentTarget: HTMLInputElement }) =>
            setValues({ ...values, [id]: currentTarget.value }),
          error: isChecked && !isFitting(field, value) && t('appDiscovery.input.invalid'),
        };
        // Both inputs share the same properties; the password variant adds a visibility toggle
        // that can be reached with the Tab key.
        return type === 'password' ? (
          <PasswordInput
            key={id}
            {...input}
            autoComplete="new-password"
            visibilityToggleButtonProps={{
              'aria-label': t('appDiscovery.input.togglePassword'),
              tabIndex: 0,
            }}
          />
        ) : (
          <TextInput key={id} {...input} type={type} autoComplete="off" />
        );
      })}
      <SubmitButton loading={isBusy} disabled={disabled}>
        {t('appDiscovery.input.apply')}
      </SubmitButton>
    </form>
  );
}
