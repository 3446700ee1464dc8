import { z } from 'zod';
import type {
  MobileSecretErrorKey,
  MobileSecretScope,
} from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { readBounded } from '../../http/read-bounded.ts';
import type { BoundUserContext } from '../bound-user-api.ts';
import type { AccessGrant } from './access-grant.ts';

const maxReplyBytes = 1024 * 1024;

const ProjectRole = z.enum(['OWNER', 'ADMIN', 'EDITOR', 'VIEWER']);
type ProjectRole = z.infer<typeof ProjectRole>;
const SECRET_MANAGER_ROLES: readonly ProjectRole[] = ['OWNER', 'ADMIN', 'EDITOR'];

const SuccessReply = z.object({ code: z.literal(200), data: z.unknown() });
const Project = z.object({ id: z.string(), userId: z.string(), status: z.string() });
const Members = z.array(z.object({ userId: z.string(), role: ProjectRole })).max(500);

/** Carries the key of the text that the user reads. */
export class DesktopSecretsError extends Error {
  readonly messageKey: MobileSecretErrorKey;

  constructor(messageKey: MobileSecretErrorKey) {
    super(messageKey);
    this.name = 'DesktopSecretsError';
    this.messageKey = messageKey;
  }
}

/**
 * Lets those who may edit a project use its secrets. Stored secrets are deleted when access is denied, so a
 * server that merely fails must never look like a refusal.
 */
export function createProjectSecretGuard(
  { userId, projectId }: MobileSecretScope,
  context: BoundUserContext,
): AccessGrant {
  const projectPath = `/api/projects/${encodeURIComponent(projectId)}`;

  return {
    assertCurrent: context.assertIdentity,
    async authorize() {
      const project = await readResource(context, projectPath, Project);
      if (project.id !== projectId) throw new DesktopSecretsError('desktopSecrets.failed');
      if (project.status !== 'ACTIVE') throw new DesktopSecretsError('desktopSecrets.accessDenied');
      if (project.userId === userId) return;

      const members = await readResource(context, `${projectPath}/members`, Members);
      const role = effectiveProjectRole(
        project.userId,
        userId,
        members.find((m) => m.userId === userId)?.role,
      );
      if (!role || !SECRET_MANAGER_ROLES.includes(role)) {
        throw new DesktopSecretsError('desktopSecrets.accessDenied');
      }
    },
  };
}

/** A project has one owner: a member entry that claims the role for somebody else only lets him read. */
function effectiveProjectRole(
  ownerId: string,
  userId: string,
  memberRole: ProjectRole | undefined,
): ProjectRole | undefined {
  if (ownerId === userId) return 'OWNER';
  return memberRole === 'OWNER' ? 'VIEWER' : memberRole;
}

async function readResource<Schema extends z.ZodType>(
  { signal, assertIdentity, exchange }: BoundUserContext,
  path: string,
  schema: Schema,
): Promise<z.infer<Schema>> {
  const { status, body } = await exchange(path, 'GET', undefined, signal);
  if (status !== 200 || !body) {
    await body?.cancel();
    const isRefusal = status === 403 || status === 404;
    throw new DesktopSecretsError(isRefusal ? 'desktopSecrets.accessDenied' : 'desktopSecrets.failed');
  }
  const failed = () => new DesktopSecretsError('desktopSecrets.failed');
  const bytes = await readBounded(body, maxReplyBytes, failed);
  assertIdentity();
  const { data: reply } = SuccessReply.safeParse(JSON.parse(bytes.toString()));
  const { data } = schema.safeParse(reply?.data);
  if (!data) throw failed();
  return data;
}
