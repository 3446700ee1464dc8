import { Group, Input, SegmentedControl, Text, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { Controller, useForm } from 'react-hook-form';
import { type ProjectInvite, projectInviteSchema } from '../../core/data/projects/project-invitations.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { notifyInvitationFailure } from './notify-invitation-failure.ts';

type Props = {
  enabled: boolean;
  isSending: boolean;
  send: (invite: ProjectInvite) => Promise<{ emailDelivered: boolean }>;
};

const roles = [
  { value: 'VIEWER', label: 'desktopInvite.roleViewer', description: 'desktopInvite.roleViewerDesc' },
  { value: 'QA', label: 'desktopInvite.roleQA', description: 'desktopInvite.roleQADesc' },
  { value: 'ADMIN', label: 'desktopInvite.roleAdmin', description: 'desktopInvite.roleAdminDesc' },
] as const;
const nobody: ProjectInvite = { email: '', role: 'VIEWER' };

export function InvitationForm({ enabled, isSending, send }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const form = useForm({ defaultValues: nobody, resolver: schemaResolver(projectInviteSchema) });
  const chosen = roles.find(({ value }) => value === form.watch('role')) ?? roles[0];
  const disabled = !enabled || isSending;

  const invite = async (values: ProjectInvite) => {
    const title = t('desktopInvite.title');
    try {
      const { emailDelivered } = await send(values);
      form.reset(nobody);
      notifications.show(
        emailDelivered === false
          ? { title, message: t('desktopInvite.sentFailure'), color: 'yellow' }
          : { title, message: t('desktopInvite.sentSuccess'), color: 'green' },
      );
    } catch (error) {
      notifyInvitationFailure(title, error);
    }
  };

  return (
    <form className="vostrel-desktop-settings__form" noValidate onSubmit={form.handleSubmit(invite)}>
      <TextInput
        {...form.register('email')}
        type="email"
        label={t('desktopInvite.email')}
        placeholder={t('desktopInvite.emailPlaceholder')}
        error={messageOf(form.formState.errors.email)}
        disabled={disabled}
      />
      <Input.Wrapper label={t('desktopInvite.role')} labelElement="div">
        <Group gap="sm" mt={4}>
          <Controller
            control={form.control}
            name="role"
            render={({ field }) => (
              <SegmentedControl
                aria-label={t('desktopInvite.role')}
                data={roles.map(({ value, label }) => ({ value, label: t(label) }))}
                value={field.value}
                onChange={field.onChange}
                disabled={disabled}
              />
            )}
          />
          <Text size="sm" c="dimmed">
            {t(chosen.description)}
          </Text>
        </Group>
      </Input.Wrapper>
      <Group justify="flex-end">
        <SubmitButton size="xs" loading={isSending} disabled={!enabled}>
          {t('desktopInvite.send')}
        </SubmitButton>
      </Group>
    </form>
  );
}
