import { Menu, type MenuItemProps, Tooltip, VisuallyHidden } from '@mantine/core';
import './refusable-menu-item.css';

type Props = MenuItemProps & {
  /** Why the item can't be chosen now. */
  refusal: string | undefined;
  /** Of the element that holds the reason. */
  reasonId: string;
  onClick: () => void;
};

/** An item of a menu that stays in reach while it can't be chosen, and says why. */
export function RefusableMenuItem({ refusal, reasonId, onClick, children, ...item }: Props) {
  if (!refusal)
    return (
      <Menu.Item {...item} onClick={onClick}>
        {children}
      </Menu.Item>
    );
  return (
    <Tooltip
      label={refusal}
      events={{ hover: true, focus: true, touch: false }}
      position="left"
      multiline
      maw={320}
    >
      <Menu.Item
        {...item}
        className="vostrel-refusable-menu-item"
        closeMenuOnClick={false}
        aria-disabled
        aria-describedby={reasonId}
      >
        {children}
        <VisuallyHidden id={reasonId}>{refusal}</VisuallyHidden>
      </Menu.Item>
    </Tooltip>
  );
}
