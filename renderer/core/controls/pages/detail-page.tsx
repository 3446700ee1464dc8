import type { ReactNode } from 'react';
import './detail.css';

export function DetailPage({ children, className = '' }: { children: ReactNode; className?: string }) {
  return <div className={`vostrel-shared-detail-page ${className}`.trimEnd()}>{children}</div>;
}
