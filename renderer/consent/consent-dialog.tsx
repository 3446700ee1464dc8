import { Button, Checkbox, CloseButton } from '@mantine/core';
import { useWindowEvent } from '@mantine/hooks';
import { type ReactNode, useId, useState } from 'react';
import './consent-dialog.css';
import type { Answer } from './show-question.tsx';

type Props = {
  /** The prefix of each part's class. */
  block: string;
  title: string;
  labels: { check: string; refuse: string; allow: string };
  onAnswer: (answer: Answer) => void;
  children: ReactNode;
};

/** A question that fills its window. Refusing is always one key away; allowing takes two deliberate steps. */
export function ConsentDialog({ block, title, labels, onAnswer, children }: Props) {
  const titleId = useId();
  const [isChecked, setChecked] = useState(false);
  const [isAnswered, setAnswered] = useState(false);

  function answer(approved: boolean): void {
    if (isAnswered) return;
    setAnswered(true);
    onAnswer({ checked: isChecked, approved });
  }
  const refuse = () => answer(false);
  useWindowEvent('keydown', ({ key }) => {
    if (key === 'Escape') refuse();
  });

  const part = (name: string) => `vostrel-consent__${name} ${block}__${name}`;
  return (
    <main className={`vostrel-consent ${block}`} role="dialog" aria-modal="true" aria-labelledby={titleId}>
      <header className={part('header')} data-stays="above">
        <h1 className={part('title')} id={titleId}>
          {title}
        </h1>
        <CloseButton className={part('close')} size="lg" aria-label={labels.refuse} onClick={refuse} />
      </header>
      <div className={part('content')}>{children}</div>
      <footer className={part('footer')} data-stays="below">
        <Checkbox
          className={part('check')}
          label={labels.check}
          checked={isChecked}
          disabled={isAnswered}
          onChange={(event) => setChecked(event.currentTarget.checked)}
        />
        <div className={part('buttons')}>
          <Button
            className={part('refuse')}
            variant="default"
            disabled={isAnswered}
            onClick={refuse}
            autoFocus
          >
            {labels.refuse}
          </Button>
          <Button className={part('allow')} disabled={!isChecked || isAnswered} onClick={() => answer(true)}>
            {labels.allow}
          </Button>
        </div>
      </footer>
    </main>
  );
}
