import { useMutation } from '@tanstack/react-query';
import { isDeliveryAddress } from '../../../../shared/contracts/delivery-address.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';

export const PROJECT_EXPORT_FORMATS = ['xlsx', 'images', 'bundle'] as const;
export type ProjectExportFormat = (typeof PROJECT_EXPORT_FORMATS)[number];

type ProjectExportLink = { url: string; filename: string };

/** Has the service prepare the file, which may take minutes, and starts its download. */
export async function downloadProjectExport(projectId: string, format: ProjectExportFormat): Promise<void> {
  const reply = await api.get<ProjectExportLink>(
    `/projects/${encodeURIComponent(projectId)}/export`,
    { format },
    { skipRetry: true },
  );
  const { url, filename } = requireData(reply.data);
  if (!isDeliveryAddress(url)) throw new Error('Invalid export address');
  const link = document.createElement('a');
  link.href = url;
  link.download = filename;
  link.rel = 'noreferrer';
  link.referrerPolicy = 'no-referrer';
  document.body.append(link);
  link.click();
  link.remove();
}

/** `variables` names the format whose export is running. */
export function useProjectExport(projectId: string) {
  return useMutation({
    mutationFn: (format: ProjectExportFormat) => downloadProjectExport(projectId, format),
    onError: showApiErrorModal,
  });
}
