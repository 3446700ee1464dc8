import { createContext, useContext } from 'react';
import './skip-canvas.css';

/** The element that follows a canvas on its page, and the words that lead there. */
type Target = { id: string; label: string };

export const AfterCanvasContext = createContext<Target | null>(null);

/** Leads the keyboard past the designs, which have several stops each. */
export function SkipCanvas() {
  const target = useContext(AfterCanvasContext);
  if (!target) return null;
  return (
    <a
      className="vostrel-skip-canvas"
      href={`#${target.id}`}
      onClick={(event) => {
        // The address belongs to the application, which would take another one for a step in its history.
        event.preventDefault();
        document.getElementById(target.id)?.focus();
      }}
    >
      {target.label}
    </a>
  );
}
