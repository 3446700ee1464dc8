const toast = 'android.widget.Toast';
/** One tag with its attributes, whose values may hold anything but their own quotation mark. */
const tags = /<(\/?)([\w.$:-]+)(?:\s+[\w.:-]+\s*=\s*(?:"[^"]*"|'[^']*'))*\s*(\/?)>/g;

/**
 * The same screen without what Android says above it for some seconds. Its driver adds a toast below the root, as if
 * another app had come to the front.
 */
export function withoutToasts(source: string): string {
  if (!source.includes(`<${toast}`)) return source;
  let kept = '';
  let keptUntil = 0;
  let depth = 0;
  /** Where a toast without anything in it yet has begun. */
  let toastStart: number | undefined;
  for (const { 0: tag, 1: isClosing, 2: name, 3: isEmpty, index } of source.matchAll(tags)) {
    const isToast = name === toast && (isClosing ? toastStart !== undefined : depth === 1);
    if (isToast && (isClosing || isEmpty)) {
      kept += source.slice(keptUntil, toastStart ?? index);
      keptUntil = index + tag.length;
    }
    toastStart = isToast && !isClosing && !isEmpty ? index : undefined;
    if (isClosing) depth -= 1;
    else if (!isEmpty) depth += 1;
  }
  return kept + source.slice(keptUntil);
}
