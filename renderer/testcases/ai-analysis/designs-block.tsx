/*
 * Lets the user pick designs by clicking them on a read-only canvas instead of ticking rows. The
 * choice lives in the designIds field of the form: a click goes through toggle into the form, and
 * the new ids come back to the canvas as its selection. Without designs a notice stands in place
 * of the canvas.
 */
import { Alert, Text } from '@mantine/core';
import { useMemo } from 'react';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DesignCanvasHost } from '../../designs/canvas/design-canvas-host.tsx';
import { toDesignEdges } from '../../designs/canvas/design-edges.ts';
import { toDesignPositions } from '../../designs/canvas/design-positions.ts';
import { analysisPart } from './analysis-part.ts';
import { ContextBlock } from './context-block.tsx';
import type { AnalysisForm } from './use-analysis.ts';
import { useChoice } from './use-choice.ts';

type Props = {
  form: AnalysisForm;
  designs: readonly Design[];
  connections: readonly DesignConnection[];
};

export function DesignsBlock({ form, designs, connections }: Props) {
  const { t } = useTranslation();
  // The block part is spread into ContextBlock as it is. The toggle reads nothing but the id of
  // the design it is given.
  const { ids, toggle, block } = useChoice(form, 'designIds', designs);
  // Edges and positions depend on the records alone, so ticking a design does not compute them
  // again.
  const edges = useMemo(() => toDesignEdges(connections), [connections]);
  const positions = useMemo(() => toDesignPositions(designs), [designs]);
  // The canvas gets an array, the hook keeps a Set. The array is made anew only when the choice
  // changes.
  const selectedIds = useMemo(() => [...ids], [ids]);
  return (
    <ContextBlock {...block} label={t('testcases.aiAnalysis.contextSelect.designs')}>
      {designs.length === 0 ? (
        <Alert color="orange">{t('testcases.aiAnalysis.contextSelect.noDesigns')}</Alert>
      ) : (
        <>
          <Text size="sm" c="dimmed">
            {t('testcases.aiAnalysis.contextSelect.canvasHelp')}
          </Text>
          <div className={analysisPart('canvas')}>
            <DesignCanvasHost
              readOnly
              designs={designs}
              edges={edges}
              positions={positions}
              selectedDesignIds={selectedIds}
              onDesignSelect={toggle}
            />
          </div>
        </>
      )}
    </ContextBlock>
  );
}
