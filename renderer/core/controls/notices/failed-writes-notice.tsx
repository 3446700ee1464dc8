import { Badge, Button, Group, Kbd, UnstyledButton } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { IconChevronDown } from '@tabler/icons-react';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from '../../language/use-translation.ts';
import { returnFocus } from '../focus/held-focus.ts';
import { FailedWriteEntry } from './failed-write-entry.tsx';
import './failed-writes.css';
import { dropFailedWrite, type FailedWrite, useFailedWrites } from '../../errors/failed-writes.ts';
import { noticeKey, useNoticeKey } from './use-notice-key.ts';

const id = 'failed-writes';

/** Tells what wasn't stored in one notice that stays and takes no focus. */
export function FailedWritesNotice() {
  const hasFailed = useFailedWrites().length > 0;
  useEffect(() => {
    if (!hasFailed) return;
    notifications.show({
      id,
      message: <FailedWriteList />,
      color: 'red',
      autoClose: false,
      // A swipe would take texts off the screen that stand nowhere else.
      allowClose: false,
      // Only a few notices show at a time.
      priority: 1,
      // Each entry is read out by itself.
      role: 'presentation',
      // It only fades in: a button that slides away under the pointer takes no press.
      style: { maxHeight: 'none', transform: 'translateY(0)' },
    });
    return () => void notifications.hide(id);
  }, [hasFailed]);
  return null;
}

function FailedWriteList() {
  const { t } = useTranslation();
  const notice = useRef<HTMLElement>(null);
  const list = useRef<HTMLUListElement>(null);
  useNoticeKey(notice);
  // While the service is away for long, the notice must not stand in the way.
  const [isFolded, setIsFolded] = useState(false);
  const writes = useFailedWrites();
  const repeatable = writes.filter(({ retry, theirs }) => retry && theirs === undefined);

  /** The pressed button goes with its entry. Who came by keyboard goes on at the next one, or where they were before. */
  const settle = (settled: FailedWrite[], isRepeated: boolean) => {
    const position = settled[0] ? writes.indexOf(settled[0]) : 0;
    const isFocusHere = list.current?.parentElement?.contains(document.activeElement);
    flushSync(() => {
      for (const write of settled) {
        if (isRepeated) write.retry?.();
        dropFailedWrite(write);
      }
    });
    if (!isFocusHere) return;
    const next = list.current?.children[position] ?? list.current?.lastElementChild;
    const button = next?.querySelector('button');
    if (button) button.focus();
    else returnFocus();
  };

  return (
    <section
      ref={notice}
      aria-label={t('desktopWorkspace.notStored')}
      // An open dialog lets nothing else scroll.
      onWheel={(event) => event.stopPropagation()}
    >
      <Group justify="space-between" mih={26} wrap="nowrap">
        <UnstyledButton
          className="vostrel-failed-writes__heading"
          aria-expanded={!isFolded}
          aria-keyshortcuts={noticeKey}
          onClick={() => setIsFolded(!isFolded)}
        >
          <IconChevronDown size={16} aria-hidden />
          {t('desktopWorkspace.notStored')}
          {writes.length > 1 && (
            <Badge size="sm" variant="light" color="red">
              {writes.length}
            </Badge>
          )}
          <Kbd size="xs" aria-hidden>
            {noticeKey}
          </Kbd>
        </UnstyledButton>
        {repeatable.length > 1 && (
          <Button size="compact-xs" onClick={() => settle(repeatable, true)}>
            {t('desktopWorkspace.retryAll')}
          </Button>
        )}
      </Group>
      <ul ref={list} className="vostrel-failed-writes" data-folded={isFolded || undefined}>
        {writes.map((write) => (
          <FailedWriteEntry
            key={write.id}
            write={write}
            onRetry={() => settle([write], true)}
            onDrop={() => settle([write], false)}
          />
        ))}
      </ul>
    </section>
  );
}
