import type { TablerIcon } from '@tabler/icons-react';
import './subject.css';

type Props = {
  className: string;
  icon: TablerIcon;
  label?: string;
  name: string;
  /** Tells apart devices or environments of the same name. */
  identifiers: (string | undefined)[];
};

/** What the question is about, so that nobody allows something for the wrong device or environment. */
export function Subject({ className, icon: Icon, label, name, identifiers }: Props) {
  return (
    <div className={`vostrel-consent-subject ${className}`}>
      <Icon className="vostrel-consent-subject__icon" size={28} stroke={1.5} aria-hidden />
      <div>
        {label && <p className="vostrel-consent-subject__label">{label}</p>}
        <p className="vostrel-consent-subject__name">{name}</p>
        {identifiers.filter(Boolean).map((identifier) => (
          <p key={identifier} className="vostrel-consent-subject__identifier">
            {identifier}
          </p>
        ))}
      </div>
    </div>
  );
}
