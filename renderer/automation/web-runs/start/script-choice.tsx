import { Button, Code, Group, ScrollArea, Select, Text } from '@mantine/core';
import { useEmptyMessage } from '../../../core/controls/use-empty-message.ts';
import { selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { WebRunChoice } from './use-web-run-choice.ts';

/** Offers the scripts of the chosen environment and shows the whole text of one. */
export function ScriptChoice({ choice, isLocked }: { choice: WebRunChoice; isLocked: boolean }) {
  const { t } = useTranslation();
  const { setup, environment, offered, script, beforeVersion, showScriptsBefore } = choice;
  const older = setup.data?.nextBeforeVersion ?? undefined;
  const standing = (isCurrent: boolean) =>
    t(isCurrent ? 'webExecution.scriptCurrent' : 'webExecution.scriptStale');
  return (
    <>
      <Select
        label={t('webExecution.script')}
        classNames={selectClasses('vostrel-web-execution-form__script')}
        required
        allowDeselect={false}
        disabled={isLocked || !environment}
        value={script?.id ?? null}
        data={offered.map(({ id, version, current }) => ({
          value: id,
          label: `${t('webExecution.scriptVersion', { version })} · ${standing(current)}`,
          disabled: !current,
        }))}
        onChange={(id) => id && choice.chooseScript(id)}
        // Those of the environment before say nothing about this one.
        nothingFoundMessage={useEmptyMessage(setup.isPlaceholderData ? undefined : setup.data?.scripts)}
      />
      <Group gap="xs">
        <Button
          variant="subtle"
          size="xs"
          disabled={isLocked || beforeVersion === undefined}
          onClick={() => showScriptsBefore(undefined)}
        >
          {t('webExecution.latest')}
        </Button>
        <Button
          variant="subtle"
          size="xs"
          disabled={isLocked || older === undefined}
          onClick={() => showScriptsBefore(older)}
        >
          {t('webExecution.older')}
        </Button>
      </Group>
      {script && (
        <section className="vostrel-web-execution-form__review" aria-label={t('webExecution.script')}>
          <Text size="sm">{script.model}</Text>
          <Text size="sm">{standing(script.current)}</Text>
          <ScrollArea.Autosize mah={280} viewportProps={{ tabIndex: 0 }}>
            <Code block>{JSON.stringify(script.definition, null, 2)}</Code>
          </ScrollArea.Autosize>
        </section>
      )}
    </>
  );
}
