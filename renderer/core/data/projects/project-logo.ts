import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { z } from 'zod';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { uploadServerFile } from '../files/file-uploads.ts';
import { changeProject, settleProject } from './change-project.ts';
import { projectKeys } from './project-keys.ts';
import type { Project } from './project-records.ts';

export const PROJECT_LOGO_LIMITS = {
  maxBytes: 5 * 1024 * 1024,
  types: ['image/png', 'image/jpeg', 'image/gif', 'image/webp'],
};

export const projectLogoFileSchema = z.object({
  file: z.file().min(1).max(PROJECT_LOGO_LIMITS.maxBytes).mime(PROJECT_LOGO_LIMITS.types),
});

type LogoChange = {
  /** Null removes the logo. */
  file: File | null;
  /** The project as the user saw it. */
  seen: Project;
};

type LogoUpload = { file: File; projectId: string; key: string };

/** Uploads a logo and gives it to the project. A retry after a refused change doesn't upload again. */
export function useUpdateProjectLogo() {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const finishedUpload = useRef<LogoUpload>(undefined);

  async function upload(file: File, owner: string): Promise<string> {
    const earlier = finishedUpload.current;
    if (earlier?.file === file && earlier.projectId === owner) return earlier.key;
    const { data: stored } = await uploadServerFile(file, { projectId: owner });
    if (!stored?.key) throw new Error('Project logo upload did not complete');
    finishedUpload.current = { file, projectId: owner, key: stored.key };
    return stored.key;
  }

  return useMutation({
    mutationFn: async ({ file, seen }: LogoChange) => {
      const logoKey = file && (await upload(file, seen.id));
      return changeProject(client, { seen, change: { logoKey } });
    },
    onSuccess: (project) => {
      finishedUpload.current = undefined;
      return settleProject(client, scope, project);
    },
    onError: (error, { seen }) => {
      showApiErrorModal(error);
      return invalidate(client, projectKeys.detail(seen.id));
    },
  });
}
