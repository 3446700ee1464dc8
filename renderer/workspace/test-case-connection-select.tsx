import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { AppModal } from '../core/controls/dialogs/app-modal.tsx';
import type { Design } from '../core/data/designs/design-records.ts';
import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import { useAssignDesignTestCases } from '../core/data/designs/mapping-links.ts';
import type { MappingVersion } from '../core/data/version-tokens.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { statusOf } from '../core/transport/request-failure.ts';
import { TestCaseConnectionForm } from './test-case-connection-form.tsx';

type Props = {
  opened?: boolean;
  projectId: string;
  designs: readonly Design[];
  testCases: readonly MappedTestCase[];
  mappingVersion: MappingVersion;
  readOnly: boolean;
  /** Null when the reading failed. */
  onReloadVersion: () => Promise<MappingVersion | null>;
  onClose: () => void;
};

/** The dialog that links an existing test case to one of the selected designs. */
export function TestCaseConnectionSelect({ opened = true, projectId, onClose, ...props }: Props) {
  const { t } = useTranslation();
  const assign = useAssignDesignTestCases(projectId);
  const [isReloading, setIsReloading] = useState(false);

  async function reload(): Promise<MappingVersion | null> {
    setIsReloading(true);
    try {
      return await props.onReloadVersion();
    } catch {
      return null;
    } finally {
      setIsReloading(false);
    }
  }

  /** Answers whether somebody else has changed the links meanwhile. */
  async function link(expectedVersion: MappingVersion, designId: string, testCaseId: string) {
    try {
      const ids = { designIds: [designId], testCaseIds: [testCaseId] };
      await assign.mutateAsync({ expectedVersion, ...ids, action: 'connect' });
    } catch (error) {
      return statusOf(error) === 409;
    }
    notifications.show({ message: t('workspace.testcases.connectionSuccess'), color: 'green' });
    onClose();
    return false;
  }

  return (
    <AppModal
      opened={opened}
      onClose={() => !assign.isPending && !isReloading && onClose()}
      closeOnClickOutside={false}
      title={t('workspace.testcases.connectionTitle')}
      data-design-selection-preserve
    >
      <TestCaseConnectionForm
        {...props}
        isLinking={assign.isPending}
        isReloading={isReloading}
        reload={reload}
        link={link}
        onCancel={onClose}
      />
    </AppModal>
  );
}
