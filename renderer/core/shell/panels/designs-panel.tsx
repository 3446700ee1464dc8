import { ComingScreen } from '../coming-screen.tsx';

export function DesignsPanel() {
  return <ComingScreen screen="designs" />;
}
