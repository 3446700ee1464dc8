import { ColorInput, ColorSwatch, Group, Select, Stack } from '@mantine/core';
import { IconCheck } from '@tabler/icons-react';
import { Controller } from 'react-hook-form';
import {
  type ConnectionStyle,
  connectionStyleSchema,
  LINE_TYPES,
  type LineType,
} from '../../core/data/designs/design-connection-records.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { LineTypePreview } from './line-type-preview.tsx';

type Props = ConnectionStyle & { formId: string; onSubmit: (style: ConnectionStyle) => void };

const swatches = {
  '#7950F2': 'violet',
  '#0CA678': 'teal',
  '#228BE6': 'blue',
  '#F03E3E': 'red',
  '#F59F00': 'orange',
  '#343A40': 'gray',
} as const;

export function ConnectionStyleForm({ formId, color, lineType, onSubmit }: Props) {
  const { t } = useTranslation();
  const { form, record, messageOf } = useKeptForm({
    name: `connection style ${formId}`,
    resolver: schemaResolver(connectionStyleSchema),
    stored: { color, lineType },
  });
  const { control, handleSubmit, watch } = form;
  const save = (style: ConnectionStyle) =>
    record.save(style, async () => {
      onSubmit(style);
      return style;
    });
  const shownColor = watch('color');

  return (
    <form id={formId} onSubmit={handleSubmit(save)}>
      <Stack gap="sm">
        <Controller
          control={control}
          name="color"
          render={({ field, fieldState }) => (
            <Stack gap="xs">
              <ColorInput
                {...field}
                label={t('designs.connectionColor')}
                format="hex"
                eyeDropperButtonProps={{ 'aria-label': t('designs.connectionColor.pick') }}
                // Below the field it would cover the rest of the form.
                popoverProps={{ withinPortal: false, position: 'top-start' }}
                error={messageOf(fieldState.error)}
              />
              {/* The field's own swatches would be read out by their codes. */}
              <Group gap="xs">
                {Object.entries(swatches).map(([code, name]) => (
                  <ColorSwatch
                    key={code}
                    component="button"
                    type="button"
                    color={code}
                    radius="sm"
                    aria-label={t(`designs.connectionColor.${name}`)}
                    aria-pressed={code === shownColor.toUpperCase()}
                    onClick={() => field.onChange(code)}
                  >
                    {code === shownColor.toUpperCase() && (
                      <IconCheck size={14} stroke={3} color="white" aria-hidden />
                    )}
                  </ColorSwatch>
                ))}
              </Group>
            </Stack>
          )}
        />
        <Controller
          control={control}
          name="lineType"
          render={({ field }) => (
            <Select
              {...field}
              label={t('designs.connectionLineType')}
              data={LINE_TYPES.map((value) => ({ value, label: t(`designs.connectionLineType.${value}`) }))}
              allowDeselect={false}
              data-autofocus
              comboboxProps={{ withinPortal: false }}
              rightSection={<LineTypePreview lineType={field.value} color={shownColor} />}
              rightSectionWidth={72}
              rightSectionPointerEvents="none"
              renderOption={({ option }) => (
                <Group gap="sm" justify="space-between" flex={1}>
                  {option.label}
                  <LineTypePreview lineType={option.value as LineType} color={shownColor} />
                </Group>
              )}
            />
          )}
        />
        <FieldConflicts
          record={record}
          labelOf={(field) => t(field === 'color' ? 'designs.connectionColor' : 'designs.connectionLineType')}
          textOf={(value, field) =>
            field === 'color' ? String(value) : t(`designs.connectionLineType.${value as LineType}`)
          }
        />
        <SubmitButton>{t('common.save')}</SubmitButton>
      </Stack>
    </form>
  );
}
