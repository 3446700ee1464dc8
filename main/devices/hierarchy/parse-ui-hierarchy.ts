import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { countMatches } from './count-matches.ts';
import { describeNode } from './describe-node.ts';
import { InspectorError, type InspectorErrorCode } from './inspector-error.ts';
import { holdsInput, holdsSecret } from './sensitive-content.ts';
import { type SourceNode, walkSource } from './walk-source.ts';

/** Android cuts longer texts itself. */
const longestValue = 100_000;

/**
 * Turns a page source into the elements that can be seen, in the document's order. `onNode` is shown the nodes
 * that cannot be seen too, and may refuse the whole source.
 */
export async function parseUiHierarchy(
  source: string,
  platform: MobilePlatform,
  allowSensitiveContent = false,
  onNode?: (node: SourceNode) => void,
): Promise<UiElement[]> {
  const elements: UiElement[] = [];
  let valueFault: InspectorErrorCode | undefined;
  await walkSource(source, platform, {
    visitValue(value) {
      if (valueFault) return;
      if (value.length > longestValue) valueFault = 'INVALID_SOURCE';
      else if (!allowSensitiveContent && holdsSecret(value)) valueFault = 'SENSITIVE_SCREEN';
    },
    visitNode(sourceNode) {
      const node = describeNode(sourceNode, platform);
      if (!allowSensitiveContent && holdsInput(node, sourceNode))
        throw new InspectorError('SENSITIVE_SCREEN');
      if (valueFault) throw new InspectorError(valueFault);
      onNode?.(sourceNode);
      const { bounds } = node;
      if (!node.isVisible || !bounds || !hasArea(bounds)) return;
      // Written out field by field, as copying a record with `...` would take longer than everything else here.
      elements.push({
        id: `element_${elements.length}`,
        className: node.className,
        resourceId: node.resourceId,
        accessibilityId: node.accessibilityId,
        text: node.text,
        bounds,
        clickable: node.clickable,
        enabled: node.enabled,
        editable: node.editable,
        scrollable: node.scrollable,
        xpath: sourceNode.xpath,
        resourceIdMatches: 0,
        accessibilityIdMatches: 0,
        isAmbiguous: false,
      });
    },
  });
  countMatches(elements, platform);
  return elements;
}

/** Below the fold of a list or page, Android gives elements whose end lies above their beginning. */
function hasArea({ x, y, width, height }: UiElement['bounds']): boolean {
  return [x, y, width, height].every(Number.isFinite) && width > 0 && height > 0;
}
