/*
 * Collects an address and a role and sends them as an invitation to a project. `useAddressForm`
 * holds the form and is given the schema, the starting values and two callbacks, one that sends
 * and one that explains a failure. The notices are chosen here, since an invitation can succeed
 * without its mail being delivered, and a failure may concern an address that is already invited.
 */
import { Group, Input, SegmentedControl, Text, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import type { Ref } from 'react';
import { Controller } from 'react-hook-form';
import { type ProjectInvite, projectInviteSchema } from '../../core/data/projects/project-invitations.ts';
import { showRefusal } from '../../core/errors/refusal-notice.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useAddressForm } from '../use-address-form.ts';
import { notifyInvitationFailure } from './notify-invitation-failure.ts';

type Props = {
  ref: Ref<HTMLFormElement>;
  projectId: string;
  /**
   * When false, only the submit button is disabled; the fields can still be filled in.
   */
  canSend: boolean;
  /** Whether an invitation to the address still waits for its answer. */
  isInvited: (email: string) => boolean;
  /**
   * May resolve although no mail went out, which `emailDelivered` then tells.
   */
  send: (invite: ProjectInvite) => Promise<{ emailDelivered: boolean }>;
};

/**
 * The order is that of the choices on screen, and the first entry also supplies the description
 * when the form's role matches none. Labels and descriptions are message keys, translated on
 * rendering.
 */
const roles = [
  { value: 'VIEWER', label: 'desktopInvite.roleViewer', description: 'desktopInvite.roleViewerDesc' },
  { value: 'QA', label: 'desktopInvite.roleQA', description: 'desktopInvite.roleQADesc' },
  { value: 'ADMIN', label: 'desktopInvite.roleAdmin', description: 'desktopInvite.roleAdminDesc' },
] as const;
const nobody: ProjectInvite = { email: '', role: 'VIEWER' };

export function InvitationForm({ ref, projectId, canSend, isInvited, send }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();

  const title = t('desktopInvite.title');
  const { form, submit, isSending } = useAddressForm({
    name: `invitation ${projectId}`,
    schema: projectInviteSchema,
    nobody,
    send: async (invite) => {
      // A rejection leaves the callback here, so neither of the notices below appears.
      const { emailDelivered } = await send(invite);
      // Only an explicit false gives the yellow warning; an answer that lacks the flag counts as
      // delivered.
      notifications.show(
        emailDelivered === false
          ? { title, message: t('desktopInvite.sentFailure'), color: 'yellow' }
          : { title, message: t('desktopInvite.sentSuccess'), color: 'green' },
      );
    },
    showFailure: (error) => {
      // Taken from the form when the failure arrives. It is trimmed because the field holds the
      // text as typed, and a space around the address would keep `isInvited` from finding it.
      const email = form.getValues('email').trim();
      // The error itself is not examined for this: with an invitation still waiting, the failure
      // is explained by that, whatever its cause.
      if (isInvited(email))
        showRefusal(error, { title, message: t('desktopInvite.alreadyInvited', { email }) });
      else notifyInvitationFailure(title, error);
    },
  });
  // Watching the role renders the form again on each choice, so the description beside the control
  // follows it.
  const chosen = roles.find(({ value }) => value === form.watch('role')) ?? roles[0];

  return (
    <form ref={ref} className="vostrel-desktop-settings__form" noValidate onSubmit={submit}>
      <TextInput
        {...form.register('email')}
        type="email"
        label={t('desktopInvite.email')}
        placeholder={t('desktopInvite.emailPlaceholder')}
        error={messageOf(form.formState.errors.email)}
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
              />
            )}
          />
          <Text size="sm" c="dimmed">
            {t(chosen.description)}
          </Text>
        </Group>
      </Input.Wrapper>
      <Group justify="flex-end">
        <SubmitButton size="xs" loading={isSending} disabled={!canSend}>
          {t('desktopInvite.send')}
        </SubmitButton>
      </Group>
    </form>
  );
}
