import { VisuallyHidden } from '@mantine/core';

/** The title of a page that begins with its content: only read out. */
export function HiddenHeading({ title }: { title: string }) {
  return <VisuallyHidden component="h2">{title}</VisuallyHidden>;
}
