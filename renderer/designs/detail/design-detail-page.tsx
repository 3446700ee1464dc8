/*
 * Shows one design with its picture, facts, tags, rules and linked test cases, and lets those with
 * the right to write change it. The page first loads the design and shows a waiting, failure or
 * not-found view as long as there is none. The right to write is read once at the top and passed
 * down, where it disables the buttons that lead to a change. Whether the image editor is wanted is
 * decided by the caller, while the page decides whether it may open.
 */
import { Alert, Badge, Box, Button, Image, Paper, Stack, Text, UnstyledButton } from '@mantine/core';
import { useMemo, useState } from 'react';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../../core/controls/pages/detail-page.tsx';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useRightRefusal } from '../../core/controls/use-right-refusal.ts';
import type { DesignDetail } from '../../core/data/designs/design-records.ts';
import { useDesign } from '../../core/data/designs/designs.ts';
import { accessRefusal } from '../../core/data/designs/flow-chart-snapshots.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RuleEditorModal } from '../rules/rule-editor-modal.tsx';
import { DesignTagInlineEditor } from '../tags/design-tag-inline-editor.tsx';
import { DesignFacts, DetailCard, FigmaSource } from './design-facts.tsx';
import { DesignImageEditor } from './design-image-editor.tsx';
import { useDesignRules } from './use-design-rules.ts';
import './design-detail.css';

/**
 * Builds the class name of a part of the page: part('columns') gives
 * "vostrel-design-detail__columns".
 */
const part = (name: string) => `vostrel-design-detail__${name}`;

type Props = {
  projectId: string;
  designId: string;
  navigate: (path: string) => void;
  onBack?: () => void;
  /**
   * A wish rather than the final state: the editor opens only if the user may write at that moment
   * or it is already open.
   */
  imageEditorOpened: boolean;
  setImageEditorOpened: (opened: boolean) => void;
};

export function DesignDetailPage(props: Props) {
  const { projectId, designId, navigate, imageEditorOpened, setImageEditorOpened } = props;
  // Without a handler of its own, going back leads to the workspace of the project.
  const { onBack = () => navigate(`/projects/${projectId}/workspace`) } = props;
  const { t } = useTranslation();
  // What counts below is whether there is a design, not whether the last request went well: as
  // long as the query still holds one, a failed refresh leaves the page standing.
  const { data: design, isLoading, error, isFetching, refetch } = useDesign(designId, projectId);
  // Explains why writing is not possible. Both uses below also ask canWrite, so a notice alone
  // neither shows the alert nor disables the tags.
  const notice = useRightRefusal(projectId, 'canWrite', {
    failed: 'workspace.tags.permissionCheckFailed',
    checking: 'workspace.tags.permissionChecking',
    missing: 'workspace.tags.permissionRequired',
  });
  const { canWrite } = useProjectPermission(projectId);
  // Has to stand above the early return, as React needs the same hooks in the same order at each
  // render, with or without a design.
  const isEditing = useOpenedOnce(imageEditorOpened, canWrite);

  // A refused access is told like a missing design: loading and other errors get the state view,
  // which offers a retry, while a refusal, or no design and no error, ends in the not-found text
  // with just a way back.
  if (!design)
    return (
      <DetailPage className="vostrel-design-detail">
        {isLoading || (error && !accessRefusal(error)) ? (
          <WorkspaceStateView
            loading={isLoading}
            error={error}
            retry={() => void refetch()}
            isRetrying={isFetching}
            onClose={onBack}
          />
        ) : (
          <Stack align="center" py="xl">
            <Text c="dimmed">{t('designs.notFound')}</Text>
            <Button variant="default" onClick={onBack}>
              {t('common.back')}
            </Button>
          </Stack>
        )}
      </DetailPage>
    );

  // Only asks the caller to set the flag, which comes back as a prop. Shared by the button in the
  // header and the one that stands in place of a missing picture; both are disabled without the
  // right to write.
  const openImageEditor = () => setImageEditorOpened(true);
  return (
    <DetailPage className="vostrel-design-detail">
      {notice && !canWrite && <Alert color="yellow">{notice}</Alert>}
      <DetailHeader
        title={design.title}
        onBack={onBack}
        actions={
          <Button
            variant={design.imageUrl ? 'light' : 'filled'}
            disabled={!canWrite}
            onClick={openImageEditor}
          >
            {t(design.imageUrl ? 'designs.detail.replaceImage' : 'designs.detail.uploadImage')}
          </Button>
        }
      />
      <div className={part('columns')}>
        <Stack>
          <Paper withBorder p="md" radius="md">
            {design.imageUrl ? (
              <Image src={design.imageUrl} alt={design.title} fit="contain" className={part('picture')} />
            ) : (
              <div className={part('no-picture')}>
                <Text fw={600}>{t('designs.detail.noImage')}</Text>
                <Text size="sm" c="dimmed">
                  {t('designs.detail.noImageDescription')}
                </Text>
                <Button disabled={!canWrite} onClick={openImageEditor}>
                  {t('designs.detail.uploadImage')}
                </Button>
              </div>
            )}
          </Paper>
          {design.description && (
            <DetailCard title={t('designs.detail.description')}>
              <Text size="sm" className={part('description')}>
                {design.description}
              </Text>
            </DetailCard>
          )}
          <DesignFacts design={design} />
        </Stack>
        <Stack>
          <DetailCard title={t('designs.detail.tags')}>
            <DesignTagInlineEditor
              key={design.id}
              projectId={projectId}
              design={design}
              disabledReason={canWrite ? undefined : notice}
            />
          </DetailCard>
          {design.figmaSource && <FigmaSource source={design.figmaSource} />}
          <DesignRules projectId={projectId} design={design} canWrite={canWrite} />
          <LinkedTestCases projectId={projectId} design={design} navigate={navigate} />
        </Stack>
      </div>
      <DesignImageEditor
        opened={isEditing}
        projectId={projectId}
        design={design}
        onClose={() => setImageEditorOpened(false)}
      />
    </DetailPage>
  );
}

/** Keeps an open form when the right to write is lost for a moment, as it is with the connection. */
function useOpenedOnce(isWanted: boolean, isAllowed: boolean): boolean {
  // Remembers the answer of the last render, which tells an editor that is already open from one
  // that is only wanted.
  const [isOpened, setIsOpened] = useState(false);
  // Wanted and allowed gives true. If the right then goes, isOpened is still true and keeps it so.
  // Once it is no longer wanted, the result is false, and a new wish without the right stays false
  // until the right comes back.
  const next = isWanted && (isOpened || isAllowed);
  // Setting state while rendering makes React render this component again at once, before its
  // children. The comparison is what ends this: in the next pass both values are equal. In an
  // effect, the change would be stored a render later.
  if (next !== isOpened) setIsOpened(next);
  return next;
}

type RulesProps = { projectId: string; design: DesignDetail; canWrite: boolean };

/**
 * Lists the rules of the design and opens an editor to add one. Losing the right to write disables
 * the button but does not close an editor that is already open, as canWrite has no part in the
 * modal's opened state.
 */
function DesignRules({ projectId, design, canWrite }: RulesProps) {
  const { t } = useTranslation();
  // Holds the state of the editor together with its groups, its saving and whether it can open at
  // all; the button needs that last one in addition to the right to write.
  const editor = useDesignRules(projectId, design.id);
  return (
    <DetailCard
      title={t('designs.detail.rules')}
      aside={
        <>
          <Badge variant="light">{design.rules.length}</Badge>
          <Button variant="default" size="xs" disabled={!canWrite || !editor.canOpen} onClick={editor.open}>
            {t('rules.add')}
          </Button>
        </>
      }
    >
      {design.rules.length === 0 && (
        <Text size="sm" c="dimmed">
          {t('designs.detail.noRules')}
        </Text>
      )}
      {design.rules.map(({ id, description }) => (
        <Text key={id} size="sm">
          {description}
        </Text>
      ))}
      <RuleEditorModal
        opened={editor.isOpen}
        onClose={editor.close}
        projectId={projectId}
        ruleGroups={editor.ruleGroups}
        onSave={editor.save}
        isLoading={editor.isSaving}
      />
    </DetailCard>
  );
}

/**
 * A first guess for rows that have not been measured. It stands outside the component so that the
 * list gets the same function at each render.
 */
const estimateHeight = () => 60;

type TestCasesProps = { projectId: string; design: DesignDetail; navigate: (path: string) => void };

/**
 * Shows the number of linked test cases and, if there are any, a list whose rows lead to the page
 * of their test case. With none, a short text takes the place of the list.
 */
function LinkedTestCases({ projectId, design, navigate }: TestCasesProps) {
  const { t } = useTranslation();
  // Gives the list the same array and row objects until the test cases themselves change, so that
  // other renders of the page do not look like new rows. The id serves as key and therefore has to
  // be unique within the design.
  const rows = useMemo(
    () => design.testCases.map((testCase) => ({ key: testCase.id, testCase })),
    [design.testCases],
  );
  return (
    <DetailCard
      title={t('designs.detail.testcases')}
      aside={<Badge variant="light">{design.testCases.length}</Badge>}
    >
      {design.testCases.length === 0 && (
        <Text size="sm" c="dimmed">
          {t('designs.detail.noTestcases')}
        </Text>
      )}
      {rows.length > 0 && (
        <RowsInSight
          aria-label={t('designs.detail.testcases')}
          rows={rows}
          estimateHeight={estimateHeight}
          renderRow={({ testCase: { id, title, description } }) => (
            <Box pb="sm">
              <UnstyledButton
                className={part('test-case')}
                onClick={() => navigate(`/projects/${projectId}/testcase/${id}`)}
              >
                <Text size="sm" fw={500}>
                  {title}
                </Text>
                {description && (
                  <Text size="xs" c="dimmed" lineClamp={2}>
                    {description}
                  </Text>
                )}
              </UnstyledButton>
            </Box>
          )}
        />
      )}
    </DetailCard>
  );
}
