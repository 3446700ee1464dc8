type Value = string | number;

/**
 * Fills the `{{name}}` placeholders of a text; one without a value stays. All are filled at once, as what is filled in
 * may be a title that holds such a placeholder itself.
 */
export function fillPlaceholders(
  text: string,
  values: Readonly<Record<string, Value>>,
  write: (value: Value) => string = String,
): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) => {
    const value = values[name];
    return value === undefined ? placeholder : write(value);
  });
}
