import { IconAlertTriangle } from '@tabler/icons-react';
import type { ReactNode } from 'react';
import './warning.css';

/** What to think about before allowing. */
export function Warning({ className, children }: { className: string; children: ReactNode }) {
  return (
    <div className={`vostrel-consent-warning ${className}`}>
      <IconAlertTriangle className="vostrel-consent-warning__icon" size={20} aria-hidden />
      <div>{children}</div>
    </div>
  );
}
