/*
 * A button that opens a searchable list of models, grouped by provider. The chosen id belongs to
 * the caller; only the search text and the state of the dropdown are kept here. Each render
 * filters and groups the models anew from the current search. Picking an option reports its id and
 * closes the dropdown, which also clears the search and returns the focus to the button.
 */
import { Combobox, InputBase, ThemeIcon, useCombobox } from '@mantine/core';
import { IconCheck, IconSearch } from '@tabler/icons-react';
import { type Ref, useState } from 'react';
import {
  ModelProviderIcon,
  modelProviderLabel,
  resolveModelProvider,
} from '../../core/controls/model-providers.tsx';
import { type AiModel, groupModels } from './group-models.ts';
import './ai-connection.css';

type Props = {
  models: readonly AiModel[];
  /**
   * The id of the chosen model, or an empty string for none.
   */
  value: string;
  onChange: (modelId: string) => void;
  onBlur?: () => void;
  /**
   * Points to the button that opens the list, so that a form library can focus the field when its
   * value is refused.
   */
  inputRef?: Ref<HTMLButtonElement>;
  label: string;
  description?: string;
  placeholder: string;
  searchPlaceholder: string;
  nothingFoundMessage: string;
  disabled?: boolean;
  error?: string;
};

function ProviderBadge({ provider }: { provider: string }) {
  return (
    <ThemeIcon variant="light" size={22} color={resolveModelProvider(provider).color}>
      <ModelProviderIcon provider={provider} />
    </ThemeIcon>
  );
}

/**
 * What is not named here, such as label, description and error, goes to the button as it is.
 */
export function AiModelCombobox({
  models,
  value,
  onChange,
  onBlur,
  inputRef,
  placeholder,
  searchPlaceholder,
  nothingFoundMessage,
  disabled,
  ...field
}: Props) {
  const [search, setSearch] = useState('');
  // The callbacks refer to the store that this very call returns. That works because they run on
  // later events, when the constant has its value.
  const combobox = useCombobox({
    onDropdownOpen: () => combobox.focusSearchInput(),
    // Runs for every way of closing, be it a choice, Escape or a click elsewhere, so the cleaning
    // up belongs here and not in the option handler.
    onDropdownClose: () => {
      combobox.resetSelectedOption();
      // The search field that had the focus goes away with the dropdown; without this a keyboard
      // user would lose their place.
      combobox.focusTarget();
      // The next opening starts with the full list, as an empty search matches every model.
      setSearch('');
    },
  });
  // Undefined if the id is not in the list, for instance while the list is empty after a failure.
  // The button then shows the bare id without a badge, and the placeholder only if there is no id
  // either.
  const selected = models.find(({ id }) => id === value);
  // Upper and lower case and outer spaces do not matter: " Mini " finds each model with "mini" in
  // its name, its id or its provider.
  const groups = groupModels(models, search);
  return (
    <Combobox
      store={combobox}
      onOptionSubmit={(modelId) => {
        onChange(modelId);
        combobox.closeDropdown();
      }}
    >
      <Combobox.Target targetType="button">
        <InputBase
          {...field}
          ref={inputRef}
          component="button"
          type="button"
          pointer
          disabled={disabled}
          leftSection={selected && <ProviderBadge provider={selected.provider} />}
          rightSection={<Combobox.Chevron />}
          rightSectionPointerEvents="none"
          onBlur={onBlur}
          onClick={() => combobox.toggleDropdown()}
        >
          <span className="vostrel-ai-connection__model" data-empty={!value || undefined}>
            {selected?.name ?? (value || placeholder)}
          </span>
        </InputBase>
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Search
          value={search}
          onChange={({ currentTarget }) => {
            setSearch(currentTarget.value);
            // The highlight belongs to the list as it was before this key press. Kept, it could
            // stand on another option or on none once the list has shrunk.
            combobox.resetSelectedOption();
          }}
          leftSection={<IconSearch size={16} aria-hidden />}
          placeholder={searchPlaceholder}
          aria-label={searchPlaceholder}
        />
        <Combobox.Options mah={320} style={{ overflowY: 'auto' }}>
          {groups.length === 0 && <Combobox.Empty>{nothingFoundMessage}</Combobox.Empty>}
          {groups.map(([provider, ofProvider]) => (
            <Combobox.Group
              key={provider}
              label={
                <span className="vostrel-ai-connection__provider">
                  <ProviderBadge provider={provider} />
                  {modelProviderLabel(provider)}
                </span>
              }
            >
              {ofProvider.map(({ id, name }) => (
                <Combobox.Option key={id} value={id} active={id === value}>
                  <span className="vostrel-ai-connection__option">
                    <span>
                      {name}
                      {id !== name && <small>{id}</small>}
                    </span>
                    {id === value && <IconCheck size={16} aria-hidden />}
                  </span>
                </Combobox.Option>
              ))}
            </Combobox.Group>
          ))}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
}
