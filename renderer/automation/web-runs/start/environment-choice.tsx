import { Alert, Button, Group, Select } from '@mantine/core';
import { useRef } from 'react';
import { useNextRow } from '../../../core/controls/focus/use-next-row.ts';
import { useEmptyMessage } from '../../../core/controls/use-empty-message.ts';
import { selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { WebRunChoice } from './use-web-run-choice.ts';

type Props = {
  choice: WebRunChoice;
  isLocked: boolean;
  isReady: boolean;
  /** An environment was edited or disabled since the dialog opened. */
  isChanged: boolean;
  onChoose: (environmentId: string) => void;
  onRegister: () => void;
  onEdit: () => void;
  onDisable: () => void;
};

/** Offers the sites that may be tested, and the ways to change them. */
export function EnvironmentChoice({ choice, isLocked, isReady, isChanged, ...props }: Props) {
  const { t } = useTranslation();
  const { setup, environments, environment } = choice;
  const field = useRef<HTMLInputElement>(null);
  // The button that disables the last environment goes with it.
  const rowProps = useNextRow(environment ? [environment.id] : [], () => field.current?.focus());
  const action = { variant: 'default', size: 'xs', disabled: isLocked || !isReady } as const;
  return (
    <>
      <Select
        ref={field}
        label={t('webExecution.environment')}
        classNames={selectClasses('vostrel-web-execution-form__environment')}
        required
        allowDeselect={false}
        disabled={isLocked}
        value={environment?.id ?? null}
        data={environments.map(({ id, name, baseUrl }) => ({ value: id, label: `${name} · ${baseUrl}` }))}
        onChange={(id) => id && props.onChoose(id)}
        nothingFoundMessage={useEmptyMessage(setup.data?.environments)}
      />
      <Group
        gap="xs"
        className="vostrel-web-environment-actions"
        {...(environment && rowProps(environment.id))}
      >
        <Button {...action} onClick={props.onRegister}>
          {t('webExecution.registerEnvironment')}
        </Button>
        {environment && (
          <>
            <Button {...action} onClick={props.onEdit}>
              {t('webExecution.editEnvironment')}
            </Button>
            <Button {...action} onClick={props.onDisable}>
              {t('webExecution.disableEnvironment')}
            </Button>
          </>
        )}
      </Group>
      {environment && isChanged && (
        <Alert color="yellow" role="alert">
          {t('webExecution.environmentRecheck')}
        </Alert>
      )}
    </>
  );
}
