import { DiscoveryContractError } from '../discovery-contract-error.ts';
import { ActionCommand } from './discovery-action.ts';
import { DecisionReceipt } from './discovery-decision.ts';

function toCommand(value: unknown): ActionCommand {
  const result = ActionCommand.safeParse(value);
  if (!result.success) throw new DiscoveryContractError('INPUT_INVALID');
  return result.data;
}

/** The text whose hash stands for an action: the same bytes for the same action, always. */
export const serializeActionCommand = (value: unknown): string => JSON.stringify(toCommand(value));

/** Turns the AI's decision into a command for the device, or refuses it. */
export function receiptToActionCommand(value: unknown): ActionCommand {
  const receipt = DecisionReceipt.safeParse(value).data;
  // Only empty fields are left out. A filled one that this kind of action doesn't have makes the command invalid.
  const given = Object.entries(receipt?.decision?.action ?? {}).filter(([, field]) => field !== null);
  return toCommand({
    actionKey: receipt?.actionKey,
    observationRef: receipt?.observationRef,
    expectedRunVersion: receipt?.acceptedRunVersion,
    executionEpoch: receipt?.executionEpoch,
    action: Object.fromEntries(given),
  });
}
