import { IconAlertTriangle, IconInfoCircle } from '@tabler/icons-react';
import type { AriaRole, ReactNode } from 'react';

type Props = {
  className?: string;
  tone?: 'info' | 'warning';
  role?: AriaRole;
  children: ReactNode;
};

export function DiscoveryNotice({ className = '', tone = 'info', role, children }: Props) {
  const Icon = tone === 'info' ? IconInfoCircle : IconAlertTriangle;
  return (
    <div className={`vostrel-app-discovery-notice ${className}`.trimEnd()} data-tone={tone} role={role}>
      <Icon className="vostrel-app-discovery-notice__icon" size={18} aria-hidden />
      <div className="vostrel-app-discovery-notice__body">{children}</div>
    </div>
  );
}
