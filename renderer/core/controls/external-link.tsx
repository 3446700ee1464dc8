import { Anchor, type AnchorProps } from '@mantine/core';
import { IconArrowUpRight } from '@tabler/icons-react';
import type { ReactNode } from 'react';

type Props = Pick<AnchorProps, 'size' | 'className'> & { href: string; children: ReactNode };

/** A link out of the application: the main process opens what asks for a new window in the system's browser. */
export function ExternalLink({ href, children, ...anchor }: Props) {
  return (
    <Anchor size="sm" {...anchor} href={href} target="_blank" rel="noopener noreferrer">
      {children}
      <IconArrowUpRight
        size={14}
        aria-hidden
        style={{ marginInlineStart: 2, verticalAlign: 'text-bottom' }}
      />
    </Anchor>
  );
}
