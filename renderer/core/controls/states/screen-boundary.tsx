import { useQueryClient } from '@tanstack/react-query';
import { Component, type ReactNode } from 'react';
import { WorkspaceStateView } from './workspace-state-view.tsx';

/** Keeps a screen that cannot be drawn from taking the window with it; "Reload" reads its data afresh. */
export function ScreenBoundary({ children }: { children: ReactNode }) {
  const client = useQueryClient();
  return <Boundary onReload={() => client.removeQueries({ type: 'inactive' })}>{children}</Boundary>;
}

type Props = { children: ReactNode; onReload: () => void };

class Boundary extends Component<Props, { failure?: unknown }> {
  override state: { failure?: unknown } = {};

  static getDerivedStateFromError(failure: unknown) {
    return { failure };
  }

  private readonly reload = () => {
    this.props.onReload();
    this.setState({ failure: undefined });
  };

  override render() {
    const { failure } = this.state;
    return failure ? <WorkspaceStateView error={failure} retry={this.reload} /> : this.props.children;
  }
}
