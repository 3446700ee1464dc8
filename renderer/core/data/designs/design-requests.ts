import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { DesignCreateInput, DesignDetail, DesignPatch, DesignWritten } from './design-records.ts';

export const fetchDesign = (designId: string, projectId: string) =>
  api.get<DesignDetail>(`/designs/${designId}`, { projectId }, { shape: shapes.designDetail });

export const postDesign = (body: DesignCreateInput) => api.post<DesignWritten>('/designs', body);

export const patchDesign = (designId: string, body: DesignPatch & { projectId: string }) =>
  api.patch<DesignWritten | undefined>(`/designs/${designId}`, body);
