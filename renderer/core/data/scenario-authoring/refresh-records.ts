import { z } from 'zod';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { Language } from '../../../../shared/contracts/primitives.ts';
import { codeSchema, SCENARIO_REFRESH_PHASE_KEYS, SCENARIO_REFRESH_STATUS_KEYS } from './message-keys.ts';

/** Whether a project's scenarios are written anew when their test cases change, and with what. */
export const RefreshSetting = z.object({
  /** Sent back with a change, which fails when somebody else made one meanwhile. */
  revision: z.number(),
  enabled: z.boolean(),
  /** How many scenarios may be written a day. */
  dailyLimit: z.number(),
  model: z.string().nullish(),
  mappingRef: z.string().nullish(),
  locale: Language.nullish(),
});
export type RefreshSetting = z.infer<typeof RefreshSetting>;

const RefreshJob = z.object({
  id: z.string(),
  status: codeSchema(SCENARIO_REFRESH_STATUS_KEYS),
  phase: codeSchema(SCENARIO_REFRESH_PHASE_KEYS),
  createdAt: z.string(),
  errorCode: z.string().nullish(),
  /** The candidate that came of it. */
  generationId: z.string().nullish(),
  testCaseId: z.string(),
});
export type RefreshJob = z.infer<typeof RefreshJob>;

export const ScenarioRefreshState = z.object({
  setting: RefreshSetting,
  /** Those of one test case. */
  jobs: z.array(RefreshJob),
  /** How many jobs the project has; only told for a project. */
  queue: z
    .object({ queued: z.number(), processing: z.number(), ready: z.number(), expired: z.number() })
    .nullish(),
});
export type ScenarioRefreshState = z.infer<typeof ScenarioRefreshState>;

const invalidLimit: MessageKey = 'scenarioRefresh.invalidLimit';

/** The part of the setting that the user decides. */
export const RefreshSettingForm = z.object({
  enabled: z.boolean(),
  dailyLimit: z.int(invalidLimit).min(1, invalidLimit).max(20, invalidLimit),
});
export type RefreshSettingForm = z.infer<typeof RefreshSettingForm>;

export type RefreshSettingChange = Omit<RefreshSetting, 'revision'> & {
  expectedRevision: number;
  /** Proves that the model answers; only needed to turn refreshes on. */
  probeId?: string;
};

/** What became of the job that was due, if one was. */
export const ConsumedRefresh = z.object({
  job: RefreshJob.pick({ errorCode: true, generationId: true, testCaseId: true })
    .extend({ status: z.string() })
    .nullish(),
});
export type ConsumedRefresh = z.infer<typeof ConsumedRefresh>;
