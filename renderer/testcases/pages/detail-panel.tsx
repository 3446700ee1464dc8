import { type MantineTransition, Transition } from '@mantine/core';
import { type CSSProperties, useRef, useState } from 'react';
import { useClosingKey } from '../../core/controls/pages/use-closing-key.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DetailContent, type DetailContentProps } from './detail-content.tsx';

type Props = DetailContentProps & {
  isOpen: boolean;
  /** Still shown while the panel leaves. */
  testCaseId: string;
  className?: string;
  style?: CSSProperties;
};

const slide: MantineTransition = {
  in: { opacity: 1, transform: 'none' },
  out: { opacity: 0, transform: 'translateX(32px)' },
  transitionProperty: 'opacity, transform',
};

/** Stands beside the page's content, which stays in use. */
export function DetailPanel({ isOpen, onClose, className = '', style, ...content }: Props) {
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  const cameFrom = useRef<Element>(null);
  const [hasEntered, setHasEntered] = useState(isOpen);

  /** The focus doesn't get lost with the button that closed the panel. */
  function close(): void {
    const hadFocus = panel.current?.contains(document.activeElement);
    onClose();
    if (hadFocus && cameFrom.current instanceof HTMLElement) cameFrom.current.focus();
  }
  useClosingKey(isOpen, close, panel);

  return (
    <Transition
      mounted={isOpen}
      transition={slide}
      duration={180}
      timingFunction="ease-out"
      onEnter={() => {
        cameFrom.current = document.activeElement;
      }}
      onEntered={() => setHasEntered(true)}
      onExited={() => setHasEntered(false)}
    >
      {(movement) => (
        <aside
          ref={panel}
          className={`vostrel-testcase-pages__panel ${className}`.trimEnd()}
          style={{ ...style, ...movement }}
          aria-label={t('testcases.detail.openSidePanel')}
          data-design-selection-preserve
        >
          <DetailContent {...content} onClose={close} isWaiting={!hasEntered} />
        </aside>
      )}
    </Transition>
  );
}
