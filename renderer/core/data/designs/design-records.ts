import type { DesignGraphVersion, MappingVersion, UpdatedAt, WorkspaceRevision } from '../version-tokens.ts';

/** What a user writes of a design, besides its tags. */
type DesignFields = {
  title: string;
  description: string | null;
  /** A server file reference; always changes together with `imageKey`. */
  imageUrl: string | null;
  imageKey: string | null;
};

/** One screen image of the product under test, a node of the project's design canvas. */
export type Design = DesignFields & {
  id: string;
  projectId: string;
  tags: { id: string; name: string }[];
  ruleIds: string[];
  /** Both null while the design has no place on the canvas. */
  canvasX: number | null;
  canvasY: number | null;
  nodeSize: number | null;
  figmaSource?: {
    fileName: string;
    pageName: string;
    nodeName: string;
    importedAt: string;
    sourceUrl: string;
  };
  createdAt: string;
  updatedAt: UpdatedAt;
  createdBy: { name?: string };
  updatedBy: { name: string } | null;
};

export const tagIdsOf = ({ tags }: Pick<Design, 'tags'>): string[] => tags.map(({ id }) => id);

export type DesignDetail = Design & {
  rules: { id: string; description: string }[];
  testCases: { id: string; title: string; description: string | null }[];
};

/** Reply of every design write, with the versions of the read models after it. */
export type DesignWritten = Design & {
  workspaceRevision: WorkspaceRevision;
  designGraphVersion: DesignGraphVersion;
  mappingVersion: MappingVersion;
};

/** All that the editor of a design stores. */
export type DesignContent = DesignFields & { tagIds: string[] };

export type DesignCreateInput = DesignContent & { projectId: string; idempotencyKey: string };

/** Where a design lies on the canvas and how large it is. */
export type DesignLayout = Pick<Design, 'canvasX' | 'canvasY' | 'nodeSize'>;

/** The service tells the two by their version: a layout belongs to the project's, shared by all designs. */
export type DesignPatch =
  | (Partial<DesignContent> & { expectedUpdatedAt: UpdatedAt })
  | (Partial<DesignLayout> & { expectedWorkspaceRevision: WorkspaceRevision });
