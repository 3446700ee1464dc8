/**
 * How the stand-in meets its user. `window` shows real windows; `headless` has no display and settles by
 * itself what would wait for a person; `test` leaves all such answers to the controls.
 */
export type Presence = 'window' | 'headless' | 'test';

export type ShellOptions = {
  /** The compiled main program. */
  main: string;
  /** The folder with the application's package description. */
  applicationFolder: string;
  /** Where a packaged application finds its icons. */
  resourcesFolder: string;
  /** Holds everything that the application and its browser keep between two starts. */
  profile: string;
  presence: Presence;
  locale: string;
  /** The system that the application believes to run on. */
  platform: NodeJS.Platform;
  darkTheme: boolean;
  /** Size of the display while there is no real one. */
  display: { width: number; height: number };
  packaged: boolean;
  /** Loaded before the application, into the same process. */
  modules: string[];
  chromiumSwitches: string[];
  /** Runs before anything else in each page of the application, for instance to fill its storage. */
  pageScript: string;
};

/** The options travel as the one argument of `run.ts`; a test may load single files without it. */
function readOptions(): ShellOptions {
  const given = process.argv[2]?.startsWith('{')
    ? (JSON.parse(process.argv[2]) as Partial<ShellOptions>)
    : {};
  return {
    main: '',
    applicationFolder: process.cwd(),
    resourcesFolder: `${given.applicationFolder}/build`,
    profile: '.profile',
    presence: 'test',
    // Asked only where it is needed, as the answer takes 20 ms.
    locale: given.locale ?? Intl.DateTimeFormat().resolvedOptions().locale,
    platform: process.platform,
    darkTheme: false,
    display: { width: 1440, height: 900 },
    packaged: false,
    modules: [],
    chromiumSwitches: [],
    pageScript: '',
    ...given,
  };
}

export const options = readOptions();
