/*
 * Puts the collection and model fields into one form and turns its submission into a request for a
 * candidate.
 */
import { type FormEvent, useId } from 'react';
import { CollectionFields } from './collection-fields.tsx';
import { ModelFields } from './model-fields.tsx';
import { useCandidateWriting } from './use-candidate-writing.ts';
import type { ScenarioGenerationWork } from './use-scenario-generation.ts';

export function GenerationForm({ work }: { work: ScenarioGenerationWork }) {
  const writing = useCandidateWriting(work);
  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and reload the page.
    event.preventDefault();
    // The same flag disables the submit button; testing it here covers the event itself.
    if (writing.canGenerate) void writing.generate();
  };
  return (
    <form
      id={`scenario-generation-${useId()}`}
      noValidate
      onSubmit={submit}
      className="vostrel-desktop-scenario-generation__form"
    >
      <CollectionFields work={work} />
      <ModelFields work={work} writing={writing} />
    </form>
  );
}
