/*
 * Decides by up to two requests whether a user may edit a project. The project is read first, and
 * its members only when ownership doesn't settle the matter. Both pass through one reader, which
 * sorts replies into refusals and failures and checks the login again before it trusts a body.
 */
import { z } from 'zod';
import type {
  MobileSecretErrorKey,
  MobileSecretScope,
} from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { ProjectRole, rightsIn } from '../../../../shared/contracts/project-rights.ts';
import { readBounded } from '../../http/read-bounded.ts';
import type { BoundUserContext } from '../bound-user-api.ts';
import type { AccessGrant } from './access-grant.ts';

const maxReplyBytes = 1024 * 1024;

const SuccessReply = z.object({ code: z.literal(200), data: z.unknown() });
const Project = z.object({ id: z.string(), userId: z.string(), status: z.string() });
/**
 * A longer list fails the parsing and ends as a failure, not as a refusal.
 */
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
      // With an empty member list only the project itself can give the right, which spares an
      // owner the second request.
      if (rightsIn(project, [], userId).canAuthor) return;

      const members = await readResource(context, `${projectPath}/members`, Members);
      if (!rightsIn(project, members, userId).canAuthor) {
        throw new DesktopSecretsError('desktopSecrets.accessDenied');
      }
    },
  };
}

async function readResource<Schema extends z.ZodType>(
  { signal, assertIdentity, exchange }: BoundUserContext,
  path: string,
  schema: Schema,
): Promise<z.infer<Schema>> {
  const { status, body } = await exchange(path, 'GET', undefined, signal);
  if (status !== 200 || !body) {
    // The body won't be read, so it is cancelled to let go of the connection.
    await body?.cancel();
    const isRefusal = status === 403 || status === 404;
    throw new DesktopSecretsError(isRefusal ? 'desktopSecrets.accessDenied' : 'desktopSecrets.failed');
  }
  const failed = () => new DesktopSecretsError('desktopSecrets.failed');
  const bytes = await readBounded(body, maxReplyBytes, failed);
  // The login may have changed while the body was arriving.
  assertIdentity();
  const { data: reply } = SuccessReply.safeParse(JSON.parse(bytes.toString()));
  // A reply without the expected envelope leaves undefined here, which neither schema accepts, so
  // it fails like any other malformed data.
  const { data } = schema.safeParse(reply?.data);
  if (!data) throw failed();
  return data;
}
