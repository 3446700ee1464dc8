/*
 * Holds a project's designs and what is attached to them: places on the canvas, tags, connections
 * and rules. Links between records are rows of their own, so linking leaves the design's row
 * alone. The `moves` of a table name the versions that a write to it advances, `graph`, `mapping`
 * or `workspace`, and the tables differ in which writes count.
 */
import type { Row, TableRules } from '../core/table.ts';
import { onEveryWrite } from '../core/versions.ts';

export type Design = Row & {
  projectId: string;
  title: string;
  description: string | null;
  imageUrl: string | null;
  imageKey: string | null;
  figmaSource?: {
    fileName: string;
    pageName: string;
    nodeName: string;
    importedAt: string;
    sourceUrl: string;
  };
  createdById: string;
  updatedById: string | null;
};

/** Where a design lies on the canvas, under the design's id. Apart, as moving one must not age its content. */
export type DesignPlace = Row & {
  projectId: string;
  designId: string;
  /**
   * Coordinates and size may each be null, so a reader has to cope with a design that has a row
   * here but no position.
   */
  canvasX: number | null;
  canvasY: number | null;
  nodeSize: number | null;
};

export type DesignTag = Row & { projectId: string; designId: string; tagId: string };

export type DesignConnection = Row & {
  projectId: string;
  sourceDesignId: string;
  targetDesignId: string;
  /**
   * The ending tells the two sides apart, `-s` for the source and `-t` for the target. A value
   * such as `r-s` is therefore no valid `targetHandle`.
   */
  sourceHandle: 't-s' | 'b-s' | 'l-s' | 'r-s' | null;
  targetHandle: 't-t' | 'b-t' | 'l-t' | 'r-t' | null;
  color: string;
  lineType: 'SMOOTHSTEP' | 'STRAIGHT' | 'STEP' | 'BEZIER';
  origin: 'MANUAL' | 'AI';
};

export type FigmaPairing = Row & {
  projectId: string;
  code: string;
  status: 'ISSUED' | 'CLAIMED' | 'UPLOADING' | 'COMPLETED' | 'PARTIAL' | 'FAILED' | 'EXPIRED' | 'REVOKED';
  expiresAt: string;
  sessionExpiresAt?: string;
  /**
   * The counts may be missing while the names of file and page are required, so a batch can be
   * recorded before its totals are known.
   */
  batch?: {
    totalCount?: number;
    completedCount?: number;
    failedCount?: number;
    fileName: string;
    pageName: string;
  };
};

/** What the screens call a planning document. */
export type Rule = Row & {
  projectId: string;
  description: string;
  /**
   * Null for a rule that stands outside the groups.
   */
  ruleGroupId: string | null;
  displayOrder: number;
};

export type RuleGroup = Row & { projectId: string; title: string; displayOrder: number };

export type RuleDesign = Row & { projectId: string; ruleId: string; designId: string };

/**
 * Shared by the tables below; those with further parents spread it into their own `belongsTo`.
 */
const project = { projectId: 'projects' };

/**
 * A new or removed design moves `graph` and `mapping`, a changed one `mapping` alone. A new title,
 * for example, leaves the `graph` version as it is.
 */
export const designs: TableRules<Design> = {
  prefix: 'dsg',
  belongsTo: project,
  indexed: ['imageKey'],
  moves: { create: ['graph', 'mapping'], change: ['mapping'], remove: ['graph', 'mapping'] },
  missing: 'api.error.design.notFound',
  stale: 'api.error.design.versionConflict',
};
/**
 * Removing a place is not listed and so moves no version.
 */
export const designPlaces: TableRules<DesignPlace> = {
  prefix: 'plc',
  belongsTo: { ...project, designId: 'designs' },
  moves: { create: ['workspace'], change: ['workspace'] },
};
/**
 * Tagging is adding or removing a row, so no version is named for a change.
 */
export const designTags: TableRules<DesignTag> = {
  prefix: 'dtg',
  belongsTo: { ...project, designId: 'designs', tagId: 'tags' },
  moves: { create: ['mapping'], remove: ['mapping'] },
};
/** Connections move no version: the pages send a quick series of them with one. */
export const designConnections: TableRules<DesignConnection> = {
  prefix: 'con',
  belongsTo: { ...project, sourceDesignId: 'designs', targetDesignId: 'designs' },
  missing: 'api.error.designConnection.notFound',
};
export const figmaPairings: TableRules<FigmaPairing> = { prefix: 'fgp', belongsTo: project };

export const ruleGroups: TableRules<RuleGroup> = {
  prefix: 'rgr',
  belongsTo: project,
  order: 'displayOrder',
  moves: onEveryWrite('mapping'),
  missing: 'api.error.ruleGroup.notFound',
  stale: 'api.error.ruleGroup.versionConflict',
};
/**
 * The index on `ruleGroupId` serves to find the rules of one group.
 */
export const rules: TableRules<Rule> = {
  prefix: 'rul',
  belongsTo: project,
  indexed: ['ruleGroupId'],
  order: 'displayOrder',
  moves: onEveryWrite('mapping'),
  missing: 'api.error.rule.notFound',
  stale: 'api.error.rule.versionConflict',
};
export const ruleDesigns: TableRules<RuleDesign> = {
  prefix: 'rdg',
  belongsTo: { ...project, ruleId: 'rules', designId: 'designs' },
  moves: onEveryWrite('mapping'),
};
