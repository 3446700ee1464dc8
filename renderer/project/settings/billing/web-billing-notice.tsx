import { Alert, Button } from '@mantine/core';
import { IconArrowUpRight } from '@tabler/icons-react';
import type { BillingCopy } from './copy/billing-copy.ts';

type Props = { copy: BillingCopy; href: string };

/** Leads to the place where payments are made when this page takes none. */
export function WebBillingNotice({ copy, href }: Props) {
  return (
    <Alert color="violet">
      <div>{copy.desktopNotice}</div>
      <Button
        component="a"
        href={href}
        target="_blank"
        rel="noopener noreferrer"
        size="xs"
        mt="sm"
        rightSection={<IconArrowUpRight size={16} aria-hidden />}
      >
        {copy.openWebBilling}
      </Button>
    </Alert>
  );
}
