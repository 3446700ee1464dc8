import { z } from 'zod';

/** The line types, in the order in which every list offers them. */
export const LINE_TYPES = ['SMOOTHSTEP', 'STRAIGHT', 'STEP', 'BEZIER'] as const;
export type LineType = (typeof LINE_TYPES)[number];

export const connectionStyleSchema = z.object({
  color: z.string().regex(/^#[0-9A-Fa-f]{6}$/),
  lineType: z.enum(LINE_TYPES),
});
export type ConnectionStyle = z.infer<typeof connectionStyleSchema>;

export const DESIGN_CONNECTION_STYLE = {
  lineTypes: LINE_TYPES,
  color: '#7950F2',
  lineType: 'SMOOTHSTEP',
} as const;

/** The handles of a design node: its side (top, bottom, left, right), then target or source. */
export const CONNECTION_HANDLES = ['t-t', 't-s', 'b-t', 'b-s', 'l-t', 'l-s', 'r-t', 'r-s'] as const;

/** A directed line between two designs. */
export type DesignConnection = {
  id: string;
  projectId: string;
  sourceDesignId: string;
  targetDesignId: string;
  sourceHandle: string | null;
  targetHandle: string | null;
  color: string;
  lineType: LineType;
  origin: 'MANUAL' | 'AI';
  createdAt: string;
  updatedAt: string;
};

/**
 * Each side of a design has a source and a target handle, and a line may be drawn with either. It is stored with the
 * ones that fit its direction.
 */
export function normalizeConnectionHandles<
  Connection extends { sourceHandle?: string | null; targetHandle?: string | null },
>(connection: Connection): Connection {
  const sourceHandle = handleOfSameSide(connection.sourceHandle, 's');
  const targetHandle = handleOfSameSide(connection.targetHandle, 't');
  return sourceHandle === connection.sourceHandle && targetHandle === connection.targetHandle
    ? connection
    : { ...connection, sourceHandle, targetHandle };
}

function handleOfSameSide(handle: string | null | undefined, end: 's' | 't') {
  return handle?.replace(/^([tblr])-[st]$/, `$1-${end}`) ?? handle;
}

const placeholderPrefix = 'optimistic-design-connection:';

export const newOptimisticConnectionId = () => placeholderPrefix + crypto.randomUUID();

/** Whether the line still waits for the service, and can't be changed yet. */
export const isOptimisticConnectionId = (id: string) => id.startsWith(placeholderPrefix);
