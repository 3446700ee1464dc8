import { useRef, useState } from 'react';
import { type UseFormReturn, useForm } from 'react-hook-form';
import {
  useCoverageAnalysis,
  useMapScenesAnalysis,
  useQaAnalysis,
} from '../../core/data/ai-cases/ai-analysis.ts';
import type {
  AiAnalysisSelection,
  AiCoverageResult,
  AiQaResult,
  AiSceneMappingResult,
} from '../../core/data/ai-cases/ai-analysis-records.ts';
import { aiAnalysisFormSchema } from '../../core/data/ai-cases/ai-forms.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useKeptWork, useLastingWork } from '../../core/session/kept-work.ts';
import { type AnalysisContext, everything, withoutDeleted } from './analysis-context.ts';

export type AnalysisResult =
  | ({ mode: 'mapping'; examined: AnalysisContext['testCases'] } & AiSceneMappingResult)
  | ({ mode: 'coverage' } & AiCoverageResult)
  | ({ mode: 'qa' } & AiQaResult);

export type AnalysisMode = AnalysisResult['mode'];
export type AnalysisForm = UseFormReturn<AiAnalysisSelection, unknown, AiAnalysisSelection>;

type Work = {
  result: AnalysisResult;
  /** The suggestions that are to be applied. */
  chosenIds: ReadonlySet<string>;
  selection: AiAnalysisSelection;
};

const checkSelection = schemaResolver(aiAnalysisFormSchema);
const nothing: ReadonlySet<string> = new Set();

/** What is asked of the model, and its last answer, which outlasts the end of the session. */
export function useAnalysis(projectId: string, context: AnalysisContext) {
  const readWork = (): Work | undefined => result && { result, chosenIds, selection: form.getValues() };
  const kept = useKeptWork(`ai-analysis ${projectId}`, readWork);
  // The others only tell something: they are left without a question, and can be read again.
  const readReport = (): Work | undefined => (result?.mode === 'mapping' ? undefined : readWork());
  const last = useLastingWork(`ai-report ${projectId}`, readReport, () => false);
  const [mode, setMode] = useState<AnalysisMode>(kept?.result.mode ?? 'mapping');
  const [result, setResult] = useState<AnalysisResult | undefined>((kept ?? last)?.result);
  /** Another analysis is being prepared, while the last answer can still be returned to. */
  const [isSelecting, setIsSelecting] = useState(!kept);
  const [chosenIds, choose] = useState(kept?.chosenIds ?? nothing);
  const form: AnalysisForm = useForm<AiAnalysisSelection, unknown, AiAnalysisSelection>({
    defaultValues: kept?.selection ?? everything(context),
    resolver: (values, ...rest) => checkSelection(withoutDeleted(values, context), ...rest),
  });

  const mapping = useMapScenesAnalysis(projectId);
  const coverage = useCoverageAnalysis(projectId);
  const qa = useQaAnalysis(projectId);
  const isRunning = mapping.isPending || coverage.isPending || qa.isPending;

  async function examine(selection: AiAnalysisSelection): Promise<void> {
    if (mode === 'mapping') {
      const examined = context.testCases;
      const answer = await mapping.mutateAsync(selection);
      choose(new Set(answer.suggestions.map(({ id }) => id)));
      setResult({ mode, ...answer, examined });
    } else if (mode === 'coverage') setResult({ mode, ...(await coverage.mutateAsync(selection)) });
    else setResult({ mode, ...(await qa.mutateAsync(selection)) });
    setIsSelecting(false);
  }

  const isStarted = useRef(false);
  async function run(): Promise<void> {
    if (isStarted.current) return;
    isStarted.current = true;
    try {
      await form.handleSubmit(examine)();
    } catch {
      // Shown by the request itself. An earlier answer stays: it took minutes, and may not be applied yet.
    } finally {
      isStarted.current = false;
    }
  }

  return {
    form,
    mode,
    setMode,
    result,
    chosenIds,
    choose,
    isRunning,
    run,
    isSelecting: isSelecting || !result,
    selectAnother: () => setIsSelecting(true),
    /** Absent without an answer. */
    returnToResult:
      result &&
      (() => {
        setMode(result.mode);
        setIsSelecting(false);
      }),
    discard: () => setResult(undefined),
  };
}
