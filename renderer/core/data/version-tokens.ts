declare const kind: unique symbol;
type Token<Value, Kind extends string> = Value & { readonly [kind]: Kind };

/**
 * What a write names so that the service can refuse it when the page's copy is outdated. Each kind is a type
 * of its own, or one version would be sent in the place of another and every such write refused.
 */

/** `updatedAt` of a record, sent back as `expectedUpdatedAt`. */
export type UpdatedAt = Token<string, 'updatedAt'>;

/** Version of the mapping snapshot: what is linked to what. */
export type MappingVersion = Token<string, 'mapping'>;

/** Version of the design graph snapshot: designs and their connections. */
export type DesignGraphVersion = Token<string, 'designGraph'>;

/** Version of the test-case hierarchy: sections and the test cases in them. */
export type HierarchyVersion = Token<string, 'hierarchy'>;

/** Revision of where the designs lie on their canvas, sent as `expectedWorkspaceRevision`. */
export type WorkspaceRevision = Token<string, 'workspace'>;

/** Version of a record's or step's result, sent as `expectedStatusVersion`. */
export type StatusVersion = Token<number, 'status'>;
