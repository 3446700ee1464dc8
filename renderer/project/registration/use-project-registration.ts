import { useState } from 'react';
import { flushSync } from 'react-dom';
import { apiService } from '../../core/data/api-service.ts';
import type { TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { useUpdateProjectLogo } from '../../core/data/projects/project-logo.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useCreateProject } from '../../core/data/projects/projects.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { refusalOf } from '../../core/transport/request-failure.ts';
import { type ProjectFormValues, projectFormSchema } from '../project-form.ts';

const emptyForm: ProjectFormValues = {
  title: '',
  description: '',
  platforms: [],
  webUrl: '',
  androidPackage: '',
  iosBundleId: '',
  logo: null,
};

/** Fields that the service may find fault with, in the order in which the first one is focused. */
const checkedFields = ['title', 'description', 'webUrl', 'androidPackage', 'iosBundleId'] as const;

/** The registration form and its attempts: the project is created once, and its logo is sent until that succeeds. */
export function useProjectRegistration(onRegistered: (projectId: string) => void) {
  const { form, messageOf } = useKeptForm({
    name: 'new project',
    resolver: schemaResolver(projectFormSchema),
    initial: emptyForm,
  });
  const createProject = useCreateProject();
  const updateLogo = useUpdateProjectLogo();
  // One key for every attempt: a creation whose reply was lost must not happen twice, whatever is typed since.
  const [idempotencyKey] = useState(() => crypto.randomUUID());
  const [project, setProject] = useState<Project>();
  const [failure, setFailure] = useState<unknown>();
  const [isSaving, setIsSaving] = useState(false);

  async function create({ title, description, platforms, ...targets }: ProjectFormValues): Promise<Project> {
    const chosen = (platform: TestPlatform, target: string) => (platforms.includes(platform) ? target : null);
    const created = await createProject.mutateAsync({
      title,
      description,
      webUrl: chosen('WEB', targets.webUrl),
      androidPackage: chosen('ANDROID', targets.androidPackage),
      iosBundleId: chosen('IOS', targets.iosBundleId),
      idempotencyKey,
    });
    setProject(created);
    return created;
  }

  async function register(values: ProjectFormValues): Promise<string> {
    if (!values.logo) return (project ?? (await create(values))).id;
    // Since an earlier attempt the project may have changed, and its logo is only taken for its current state.
    const seen = project ? (await apiService.fetchProject(project.id)).data : await create(values);
    await updateLogo.mutateAsync({ file: values.logo, seen });
    return seen.id;
  }

  async function attempt(values: ProjectFormValues): Promise<void> {
    setFailure(undefined);
    setIsSaving(true);
    try {
      onRegistered(await register(values));
      setIsSaving(false);
    } catch (error) {
      const faults = fieldFaultsOf(error);
      // A field takes the focus only once it can be edited again.
      flushSync(() => {
        setIsSaving(false);
        if (faults.length === 0) setFailure(error);
      });
      for (const { field, message } of faults) form.setError(field, { message });
      if (faults[0]) form.setFocus(faults[0].field);
    }
  }

  return { form, messageOf, submit: form.handleSubmit(attempt), project, failure, isSaving };
}

function fieldFaultsOf(error: unknown) {
  const { fieldErrors: faults = {} } = refusalOf(error);
  return checkedFields
    .filter((field) => faults[field])
    .map((field) => ({ field, message: String(faults[field]) }));
}
