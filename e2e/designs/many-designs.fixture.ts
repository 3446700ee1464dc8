/*
 * Adds designs, their places and their connections directly to the service's records, borrowing
 * the image and creator of the first design in the project.
 */
import type { Service } from '../../dev/service/service.ts';

/** Fills the sample's project up to this many designs in rows of forty, each joined with the next two. */
export function fillUpDesigns({ control }: Service, count: number): void {
  const { designs, designPlaces, designConnections } = control.records;
  const projectId = 'prj_dalmuri';
  const [first] = designs.where({ projectId }).all();
  if (!first) throw new Error('The sample has no designs');
  const { imageUrl, imageKey, createdById } = first;
  const ids: string[] = [];
  // Counts on from what is there, so a project that already has enough gets nothing.
  for (let number = designs.where({ projectId }).count(); number < count; number += 1) {
    const { id } = designs.add({
      projectId,
      title: `Design ${number}`,
      description: null,
      imageUrl,
      imageKey,
      createdById,
      updatedById: null,
    });
    // Number 7 lies at x 2240, y 1800, and number 40 starts the next row at x 0, y 2400.
    const place = {
      canvasX: (number % 40) * 320,
      canvasY: 1800 + Math.floor(number / 40) * 600,
      nodeSize: null,
    };
    designPlaces.add({ id, projectId, designId: id, ...place });
    ids.push(id);
  }
  // Joins new designs only. With three of them the pairs are 1 to 2, 1 to 3 and 2 to 3, and the
  // last starts none.
  for (const [at, sourceDesignId] of ids.entries()) {
    for (const targetDesignId of ids.slice(at + 1, at + 3)) {
      designConnections.add({
        projectId,
        sourceDesignId,
        targetDesignId,
        sourceHandle: 'r-s',
        targetHandle: 'l-t',
        color: '#7950F2',
        lineType: 'SMOOTHSTEP',
        origin: 'MANUAL',
      });
    }
  }
}
