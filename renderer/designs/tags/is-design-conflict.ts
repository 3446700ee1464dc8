import { isAxiosError } from 'axios';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';

const conflict: MessageKey = 'api.error.design.versionConflict';

/** True when somebody else has changed the design since it was read. */
export const isDesignConflict = (error: unknown): boolean =>
  isAxiosError(error) && error.response?.status === 409 && error.response.data?.messageKey === conflict;
