type Props = { projectId: string; designId: string; opened: boolean; onClose: () => void };

export function DesignTagsModal(_props: Props) {
  return null;
}
