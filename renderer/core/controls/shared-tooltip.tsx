import { Tooltip } from '@mantine/core';
import { type ComponentProps, type SyntheticEvent, useEffect, useState } from 'react';

type Tip = { element: HTMLElement; text: string };

const openDelay = 400;

/**
 * One tooltip for everything inside, as rows with a tooltip on each button are slow to draw. It shows the label of an
 * element marked with `data-tooltip`, and the whole text of one marked with `data-cut` that doesn't fit.
 */
export function SharedTooltip(props: ComponentProps<'div'>) {
  const [tip, setTip] = useState<Tip>();
  const [isOpen, setIsOpen] = useState(false);

  useEffect(() => {
    setIsOpen(false);
    if (!tip) return;
    const timer = setTimeout(() => setIsOpen(true), openDelay);
    return () => clearTimeout(timer);
  }, [tip]);

  const show = ({ target, nativeEvent }: SyntheticEvent) => {
    // Something is being dragged over it.
    if (nativeEvent instanceof PointerEvent && nativeEvent.buttons > 0) return;
    const element =
      target instanceof Element ? target.closest<HTMLElement>('[data-tooltip], [data-cut]') : null;
    const text = element && textOf(element);
    if (element !== tip?.element) setTip(element && text ? { element, text } : undefined);
  };
  const hide = () => setTip(undefined);

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: what is pointed at has its own label. */}
      <div
        {...props}
        onPointerOver={show}
        onPointerLeave={hide}
        onPointerDown={hide}
        onFocus={(event) => event.target.matches(':focus-visible') && show(event)}
        onBlur={hide}
        onWheel={hide}
        onKeyDown={hide}
      />
      {tip && <Tooltip target={tip.element} opened={isOpen} label={tip.text} multiline maw={420} />}
    </>
  );
}

function textOf(element: HTMLElement): string | null {
  if (element.dataset.cut === undefined) return element.dataset.tooltip || element.ariaLabel;
  const isCut = element.scrollWidth > element.clientWidth || element.scrollHeight > element.clientHeight + 2;
  return isCut ? element.textContent : null;
}
