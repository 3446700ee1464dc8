import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import {
  ConsumedRefresh,
  RefreshSetting,
  type RefreshSettingChange,
  ScenarioRefreshState,
} from './refresh-records.ts';

const pathOf = (projectId: string) => `/projects/${encodeURIComponent(projectId)}/scenario-refresh`;

/** How scenarios are written anew, for one test case or the whole project. */
export async function getScenarioRefresh(projectId: string, testCaseId?: string, signal?: AbortSignal) {
  const options = { signal, shape: ScenarioRefreshState };
  return requireData((await api.get<ScenarioRefreshState>(pathOf(projectId), { testCaseId }, options)).data);
}

export async function updateScenarioRefresh(projectId: string, change: RefreshSettingChange) {
  const options = { shape: RefreshSetting };
  const reply = await api.patch<RefreshSetting>(pathOf(projectId), change, undefined, options);
  return requireData(reply.data);
}

/** Has the service work on the job that is due next, if any is. */
export async function consumeScenarioRefresh(projectId: string, signal?: AbortSignal) {
  const options = { signal, shape: ConsumedRefresh };
  return requireData((await api.post<ConsumedRefresh>(`${pathOf(projectId)}/consume`, {}, options)).data);
}
