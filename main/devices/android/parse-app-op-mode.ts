import { AppOpMode } from './helper-snapshot.ts';

const modes = AppOpMode.options.join('|');
const noOperations = new RegExp(`^No operations\\.?(?:\\s*\\nDefault mode: (?:${modes}))?$`);
const modeLine = new RegExp(
  `^[ \\t]*(?:MOCK_LOCATION|PROJECT_MEDIA|android:mock_location):[ \\t]+(${modes})(?![^;\\s])`,
  'gm',
);

/** Reads whether the settings helper may do something, from `appops get`. */
export function parseAppOpMode(output: string): AppOpMode {
  const text = output.trim();
  if (noOperations.test(text)) return 'default';
  const [mode, ...others] = [...text.matchAll(modeLine)].map(([, word]) => word);
  if (!mode || others.length > 0) throw new Error('ANDROID_HELPERS_READ_FAILED');
  return AppOpMode.parse(mode);
}
