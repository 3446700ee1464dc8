/*
 * Draws a searchable picker of models grouped by provider, with the provider's mark beside the
 * field and each option. The parent owns the value: a choice is written to storage and then passed
 * up through onChange. While the value is empty, an effect looks up the stored choice and passes
 * it up in the same way, until the user has made a choice in this mounted picker.
 */
import { Select, type SelectProps } from '@mantine/core';
import {
  type Icon,
  IconBrandAnthropic,
  IconBrandGoogle,
  IconBrandOpenai,
  IconSparkles,
} from '@tabler/icons-react';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { readStored, writeStored } from '../../core/session/page-storage.ts';
import './ai-model-select.css';

type AiModelOption = {
  value: string;
  label: string;
  /** Groups the models; may be empty. */
  provider: string;
  disabled: boolean;
};

type Props = Omit<SelectProps, 'data' | 'value' | 'onChange'> & {
  data: readonly AiModelOption[];
  value: string | null;
  onChange: (value: string | null) => void;
};

const lastChoiceKey = 'vostrel.ai-model.last-selected';
const block = 'vostrel-shared-ai-model-select';

const marks: [words: string[], mark: Icon][] = [
  [['openai'], IconBrandOpenai],
  [['google', 'gemini'], IconBrandGoogle],
  [['anthropic'], IconBrandAnthropic],
];

function ProviderMark({ provider = '' }: { provider?: string }) {
  const name = provider.toLowerCase();
  // The first row with a matching word wins, and the word may stand anywhere in the lowercased
  // name: "Google Gemini" gets the Google mark, while an unknown or empty provider gets the
  // sparkles.
  const [, Mark] = marks.find(([words]) => words.some((word) => name.includes(word))) ?? [[], IconSparkles];
  return <Mark className={`${block}__mark`} size={16} aria-hidden />;
}

/** Offers the models of each provider, and begins with the one that was chosen last. */
export function AiModelSelect({ data, value, onChange, placeholder, ...select }: Props) {
  const { t } = useTranslation();
  const hasChosen = useRef(false);
  const isOpen = !select.disabled && !select.readOnly;
  const restore = useEffectEvent((models: typeof data) => {
    const last = readStored(lastChoiceKey);
    // A stored model that is gone or disabled is passed over, and null matches no option.
    if (models.some((model) => model.value === last && !model.disabled)) onChange(last);
  });
  // Runs again when data changes, so a list that arrives after mounting still gets its turn.
  useEffect(() => {
    if (!value && isOpen && !hasChosen.current) restore(data);
  }, [value, isOpen, data]);

  const providerOf = (model: string | null) => data.find((option) => option.value === model)?.provider;
  const groups = Map.groupBy(data, ({ provider }) => provider || t('aiModelSelect.other'));
  return (
    <Select
      {...select}
      className={block}
      data={[...groups].map(([group, models]) => ({
        group,
        items: models.map(({ value, label, disabled }) => ({ value, label, disabled })),
      }))}
      value={value}
      onChange={(model) => {
        // Clearing makes value null and runs the effect again; this flag keeps it from restoring a
        // model.
        hasChosen.current = true;
        writeStored(lastChoiceKey, model);
        onChange(model);
      }}
      searchable
      clearable
      allowDeselect={false}
      placeholder={placeholder ?? t('aiModelSelect.search')}
      nothingFoundMessage={t('aiModelSelect.empty')}
      leftSection={<ProviderMark provider={providerOf(value)} />}
      renderOption={({ option }) => (
        <span className={`${block}__option`}>
          <ProviderMark provider={providerOf(option.value)} />
          {option.label}
        </span>
      )}
    />
  );
}
