import { Tabs } from '@mantine/core';
import { useMediaQuery } from '@mantine/hooks';
import type { ReactNode } from 'react';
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

/** The menu of a settings page beside what it leads to, or above that where the window is narrow. */
export function SettingsTabs<Name extends string>({ label, tabs, value, onChange, children }: Props<Name>) {
  const leaveForms = useLeaveForms();
  const isNarrow = useMediaQuery('(max-width: 48em)', false, { getInitialValueInEffect: false });
  return (
    <Tabs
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
