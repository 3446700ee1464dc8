/*
 * Builds the shapes in which designs are sent out. One function loads the project's tags, links
 * and places once, indexes them by id, and joins them to each design in the order given. The
 * detail view and the reply to a write both pass it a single design and add their own fields to
 * the result.
 */
import type { Row } from '../../core/table.ts';
import type { Design } from '../../records/designs.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

/** Designs with all that hangs on them, as every list and snapshot shows them. */
export function shownDesigns(db: Records, project: Project, designs: Design[]) {
  const ofProject = { projectId: project.id };
  const tags = byId(db.tags.where(ofProject).all());
  const tagLinks = Map.groupBy(db.designTags.where(ofProject).all(), (link) => link.designId);
  const ruleLinks = Map.groupBy(db.ruleDesigns.where(ofProject).all(), (link) => link.designId);
  const places = new Map(
    db.designPlaces
      .where(ofProject)
      .all()
      .map((place) => [place.designId, place]),
  );
  // Users are not narrowed to the project, so a name is still found for somebody who no longer
  // belongs to it.
  const people = byId(db.users.where({}).all());

  return designs.map(({ createdById, updatedById, ...design }) => {
    // A design that was never placed has no row here and gets null for all three fields.
    const { canvasX = null, canvasY = null, nodeSize = null } = places.get(design.id) ?? {};
    // A link whose tag is not found adds nothing, instead of a hole in the list.
    const own = (tagLinks.get(design.id) ?? []).flatMap((link) => tags.get(link.tagId) ?? []);
    const updatedBy = people.get(updatedById ?? '');
    return {
      ...design,
      tags: own
        .map(({ id, name }) => ({ id, name }))
        .toSorted((one, other) => one.name.localeCompare(other.name)),
      ruleIds: (ruleLinks.get(design.id) ?? []).map((link) => link.ruleId),
      canvasX,
      canvasY,
      nodeSize,
      createdBy: { name: people.get(createdById)?.name },
      updatedBy: updatedBy ? { name: updatedBy.name } : null,
    };
  });
}

/** One design with its rules and test cases in words. */
export function designDetail(db: Records, project: Project, design: Design) {
  // These links are read by design alone, so the caller must have found the design within the
  // project first.
  const rules = db.ruleDesigns.where({ designId: design.id }).all();
  const testCases = db.testCaseDesigns.where({ designId: design.id }).all();
  return {
    ...shownDesigns(db, project, [design])[0],
    rules: db.rules
      .where({ id: rules.map((link) => link.ruleId) })
      .all()
      .map(({ id, description }) => ({ id, description })),
    testCases: db.testCases
      .where({ id: testCases.map((link) => link.testCaseId) })
      .all()
      .map(({ id, title, description }) => ({ id, title, description })),
  };
}

/** The reply of every design write: the design and what the write made of the read models. */
export function writtenDesign(db: Records, project: Project, design: Design) {
  // The versions are read here, so this must be called after the last write, or the caller would
  // get versions that are already out of date.
  return {
    ...shownDesigns(db, project, [design])[0],
    workspaceRevision: db.versions.of(project, 'workspace'),
    designGraphVersion: db.versions.of(project, 'graph'),
    mappingVersion: db.versions.of(project, 'mapping'),
  };
}

/**
 * Indexes rows by id; should an id occur twice, the later row wins.
 */
export function byId<T extends Row>(records: T[]): Map<string, T> {
  return new Map(records.map((record) => [record.id, record]));
}
