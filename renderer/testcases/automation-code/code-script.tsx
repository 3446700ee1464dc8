/*
 * Prints one stored script for a platform: a heading, a badge that tells whether it is current or
 * stale, and its definition as JSON.
 */
import { Badge, Title } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { TestCaseScript } from './test-case-code.ts';

type Props = { platform: 'web' | 'android' | 'ios'; script: TestCaseScript };

export function CodeScript({ platform, script }: Props) {
  const { t } = useTranslation();
  const version = t('webExecution.scriptVersion', { version: script.version });
  // The heading joins the platform, the translated version and a .json ending, like a file name.
  // The definition is indented by two spaces, which the pre element preserves.
  return (
    <section className="vostrel-testcase-code__script">
      <div className="vostrel-testcase-code__head">
        <Title order={3} size="h6">
          {`${t(`testcases.metadata.platformOptions.${platform}`)} · ${version}.json`}
        </Title>
        <Badge variant="light" color={script.current ? 'teal' : 'yellow'}>
          {t(script.current ? 'webExecution.scriptCurrent' : 'webExecution.scriptStale')}
        </Badge>
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it. */}
      <pre className="vostrel-testcase-code__definition" tabIndex={0}>
        {JSON.stringify(script.definition, null, 2)}
      </pre>
    </section>
  );
}
