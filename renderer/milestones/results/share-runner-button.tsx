import { Button } from '@mantine/core';
import { IconLink } from '@tabler/icons-react';
import { useState } from 'react';
import { writeToClipboard } from '../../core/controls/write-to-clipboard.ts';
import { buildPublicUrl } from '../../core/data/public-url.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { runnerPath } from '../runner-paths.ts';

type Props = {
  projectId: string;
  /** Undefined until it is known. */
  milestoneId: string | undefined;
  runnerId: string;
  onFailure: (failure: unknown) => void;
};

/** Copies the address of the runner's page of the web service. */
export function ShareRunnerButton({ projectId, milestoneId, runnerId, onFailure }: Props) {
  const { t } = useTranslation();
  const [isCopied, setIsCopied] = useState(false);
  const copy = async (milestone: string) => {
    const [project, owner, runner] = [projectId, milestone, runnerId].map(encodeURIComponent) as [
      string,
      string,
      string,
    ];
    try {
      await writeToClipboard(await buildPublicUrl(runnerPath(project, owner, runner)));
      setIsCopied(true);
      onFailure(undefined);
    } catch (failure) {
      onFailure(failure);
    }
  };
  return (
    <Button
      variant="default"
      size="xs"
      leftSection={<IconLink size={14} aria-hidden />}
      disabled={!milestoneId}
      onClick={() => milestoneId && copy(milestoneId)}
    >
      {t(isCopied ? 'desktopWorkspace.copied' : 'desktopWorkspace.share')}
    </Button>
  );
}
