import { IconAlertTriangle, IconInfoCircle } from '@tabler/icons-react';
import type { AriaRole, ReactNode } from 'react';

type Props = {
  className?: string;
  tone?: 'info' | 'warning';
  role?: AriaRole;
  /** Whether screen readers announce the notice when it appears. */
  announce?: boolean;
  children: ReactNode;
};

export function DiscoveryNotice({ className = '', tone = 'info', role, announce = false, children }: Props) {
  const Icon = tone === 'info' ? IconInfoCircle : IconAlertTriangle;
  return (
    <div
      className={`vostrel-app-discovery-notice ${className}`.trimEnd()}
      data-tone={tone}
      role={role}
      aria-live={announce ? 'polite' : undefined}
    >
      <Icon className="vostrel-app-discovery-notice__icon" size={18} aria-hidden />
      <div className="vostrel-app-discovery-notice__body">{children}</div>
    </div>
  );
}
