type Props = { projectId: string; opened: boolean; onClose: () => void };

export function FigmaPluginExportModal(_props: Props) {
  return null;
}
