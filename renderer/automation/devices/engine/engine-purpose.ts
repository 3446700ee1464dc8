import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';

/** What a device needs the automation engine for. */
export type EnginePurpose = 'exploration' | 'run' | 'capture';

type Texts = { title: MessageKey; help: MessageKey; notStarted: MessageKey };

const textsOf = <Prefix extends 'discoveryEngine' | 'discoveryEngine.run' | 'discoveryEngine.capture'>(
  prefix: Prefix,
) =>
  ({
    title: `${prefix}.title`,
    help: `${prefix}.help`,
    notStarted: `${prefix}.notStarted`,
  }) as const;

/** Says what is being prepared, why, and that it has not begun after a failure. */
export const enginePurposeTexts: Record<EnginePurpose, Texts> = {
  exploration: textsOf('discoveryEngine'),
  run: textsOf('discoveryEngine.run'),
  capture: textsOf('discoveryEngine.capture'),
};
