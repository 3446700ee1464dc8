import { Group, Select, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { Controller } from 'react-hook-form';
import { z } from 'zod';
import { ProjectRole } from '../../../shared/contracts/project-rights.ts';
import { useAddProjectMember } from '../../core/data/projects/project-members.ts';
import { showApiErrorModal } from '../../core/errors/show-api-error-modal.tsx';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useAddressForm } from '../use-address-form.ts';
import { useRoleOptions } from './use-role-options.ts';

const memberSchema = z.object({
  email: z.string().trim().pipe(z.email('settings.member.emailRequired')),
  role: ProjectRole,
});
type NewMember = z.infer<typeof memberSchema>;
const nobody: NewMember = { email: '', role: 'EDITOR' };

/** Takes in somebody who has an account already, without an invitation. */
export function ProjectMemberForm({ projectId }: { projectId: string }) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const roles = useRoleOptions();
  const addition = useAddProjectMember(projectId);

  const { form, submit, isSending } = useAddressForm({
    name: `new member ${projectId}`,
    schema: memberSchema,
    nobody,
    send: async (member) => {
      await addition.mutateAsync(member);
      notifications.show({ color: 'green', message: t('settings.member.added') });
    },
    showFailure: showApiErrorModal,
  });

  return (
    <SettingsSection title={t('settings.member.add')} description={t('settings.member.addHelp')}>
      <form className="vostrel-desktop-settings__form" noValidate onSubmit={submit}>
        <Group align="flex-start" gap="sm">
          <TextInput
            {...form.register('email')}
            className="vostrel-project-member-form__email"
            type="email"
            label={t('profile.email')}
            placeholder="name@example.com"
            required
            error={messageOf(form.formState.errors.email)}
          />
          <Controller
            control={form.control}
            name="role"
            render={({ field }) => (
              <Select
                className="vostrel-project-member-form__role"
                label={t('settings.member.role')}
                data={roles}
                value={field.value}
                onChange={(role) => field.onChange(role ?? nobody.role)}
                allowDeselect={false}
              />
            )}
          />
        </Group>
        <Group justify="flex-end">
          <SubmitButton size="xs" loading={isSending}>
            {t('settings.member.add')}
          </SubmitButton>
        </Group>
      </form>
    </SettingsSection>
  );
}
