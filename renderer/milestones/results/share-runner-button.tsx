import { Button } from '@mantine/core';
import { IconLink } from '@tabler/icons-react';
import type { useCopy } from '../../core/controls/use-copy.ts';
import { buildPublicUrl } from '../../core/data/public-url.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { runnerPath } from '../runner-paths.ts';

type Props = {
  projectId: string;
  /** Undefined until it is known. */
  milestoneId: string | undefined;
  runnerId: string;
  /** A failure is shown by whoever renders the button. */
  link: ReturnType<typeof useCopy>;
};

/** Copies the address of the runner's page of the web service. */
export function ShareRunnerButton({ projectId, milestoneId, runnerId, link }: Props) {
  const { t } = useTranslation();
  const copy = (milestone: string) => {
    const encode = encodeURIComponent;
    return link.copy(buildPublicUrl(runnerPath(encode(projectId), encode(milestone), encode(runnerId))));
  };
  return (
    <Button
      variant="default"
      size="xs"
      leftSection={<IconLink size={14} aria-hidden />}
      disabled={!milestoneId}
      onClick={() => milestoneId && copy(milestoneId)}
    >
      {t(link.isCopied ? 'desktopWorkspace.copied' : 'desktopWorkspace.share')}
    </Button>
  );
}
