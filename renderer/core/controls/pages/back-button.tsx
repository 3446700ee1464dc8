import { Button } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';

/** The control that led here is gone, so the keyboard goes on from the back button. */
const takeFocus = (button: HTMLButtonElement | null) => button?.focus();

export function BackButton({ label, onBack }: { label: string; onBack: () => void }) {
  return (
    <Button
      ref={takeFocus}
      className="vostrel-milestone-archive-drawer__back"
      variant="subtle"
      size="compact-sm"
      leftSection={<IconArrowLeft size={16} aria-hidden />}
      onClick={onBack}
    >
      {label}
    </Button>
  );
}
