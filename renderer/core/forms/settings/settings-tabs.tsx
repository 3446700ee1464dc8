import { Tabs } from '@mantine/core';
import { type ReactNode, useRef } from 'react';
import { useIsNarrow } from '../../controls/pages/use-is-narrow.ts';
import { useLeaveForms } from '../unsaved-work.tsx';
import './settings.css';

type Props<Name extends string> = {
  /** Names the list for screen readers. */
  label: string;
  tabs: readonly { name: Name; label: string }[];
  value: Name;
  onChange: (name: Name) => void;
  /** The panel of the chosen tab; the others keep nothing. */
  children: ReactNode;
};

const widthForMenu = 640;

/** The menu of a settings page beside what it leads to, or above that where the page is narrow. */
export function SettingsTabs<Name extends string>({ label, tabs, value, onChange, children }: Props<Name>) {
  const leaveForms = useLeaveForms();
  const page = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(page, widthForMenu);
  return (
    <Tabs
      ref={page}
      className="vostrel-desktop-settings__tabs"
      classNames={{
        list: 'vostrel-desktop-settings__tab-list',
        tab: 'vostrel-desktop-settings__tab',
        tabLabel: 'vostrel-desktop-settings__tab-label',
        panel: 'vostrel-desktop-settings__panel',
      }}
      orientation={isNarrow ? 'horizontal' : 'vertical'}
      variant="pills"
      value={value}
      onChange={(chosen) => {
        const tab = tabs.find(({ name }) => name === chosen);
        if (tab) leaveForms(() => onChange(tab.name));
      }}
    >
      <Tabs.List aria-label={label}>
        {tabs.map((tab) => (
          <Tabs.Tab key={tab.name} value={tab.name}>
            {tab.label}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      <Tabs.Panel key={value} value={value}>
        {children}
      </Tabs.Panel>
    </Tabs>
  );
}
