/*
 * Drives the undo and redo of the canvas commands from the key press to the stored records,
 * against a service that this code starts itself. Each test calls openCanvas, which creates a
 * project with the designs Home and List and runs the graph hook and the commands hook together.
 * Changes go through the commands, while undo and redo go through key events on the window. The
 * results are read from the service rather than from the page, so a step counts only once it is
 * stored. The tests share the one service but each works in the project that it created.
 */
import { act, waitFor } from '@testing-library/react';
import { afterAll, expect, test } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { apiService } from '../../core/data/api-service.ts';
import { addDesign } from '../../core/data/designs/add-design.fixture.ts';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { fetchDesign, patchDesign } from '../../core/data/designs/design-requests.ts';
import { DEFAULT_DESIGN_TAG_FILTER as filter } from '../../core/data/designs/design-tag-filter.ts';
import { connectPage, emptyProject, openSession } from '../../core/session/page-session.fixture.tsx';
import { toDesignEdges } from '../canvas/design-edges.ts';
import { useDesignCommands } from './use-design-commands.ts';

/**
 * The service has to be up before the page is connected, as its origin and a signed-in token go
 * into that connection.
 */
const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

async function openCanvas() {
  const { id: projectId } = (await apiService.createProject(emptyProject())).data;
  const add = (title: string) => addDesign(projectId, title);
  const [home, list] = [await add('Home'), await add('List')];
  const { client, use } = openSession();
  // The test's page has no layout, by which a hidden canvas is told.
  const root = { current: Object.assign(document.body, { checkVisibility: () => true }) };
  // Both hooks run in one render, so the commands get the same graph result that the test reads
  // from canvas.current.
  const canvas = use(() => {
    const graph = useDesignGraphSnapshot(projectId);
    return { graph, commands: useDesignCommands({ projectId, filter, canWrite: true, graph, canvas: root }) };
  });
  await waitFor(() => expect(canvas.current.graph.isSuccess).toBe(true));
  // Changes and reads are counted together, because a stored change may be followed by a new read
  // of the graph.
  const settled = () => waitFor(() => expect(client.isMutating() + client.isFetching()).toBe(0));
  /** Presses the keys and waits until all that follows from them is stored and read again. */
  const press = async (shiftKey = false) => {
    // Without this first wait the key could arrive while an earlier change is still on its way.
    await settled();
    await act(async () => {
      window.dispatchEvent(new KeyboardEvent('keydown', { key: 'z', ctrlKey: true, shiftKey }));
    });
    await settled();
  };
  const stored = async (id: string) => (await fetchDesign(id, projectId)).data;
  // Reads the service's own records, so a line that only the page still shows isn't counted.
  const lines = () => control.records.designConnections.where({ projectId }).all();
  return {
    projectId,
    home,
    list,
    canvas,
    settled,
    undo: () => press(),
    redo: () => press(true),
    stored,
    lines,
  };
}

test('quick changes are undone one by one and come back in their order', async () => {
  const { home, canvas, undo, redo, stored } = await openCanvas();
  const { commands } = canvas.current;
  await act(async () => {
    // The new position comes first and the one to go back to second. The two moves aren't awaited,
    // so the second starts while the first may still be running.
    commands.moveDesignWithUndo(home.id, { x: 10, y: 0 }, { x: 0, y: 0 });
    commands.moveDesignWithUndo(home.id, { x: 20, y: 0 }, { x: 10, y: 0 });
    await commands.renameDesignWithUndo(home, 'Start');
  });
  const states: unknown[] = [];
  // Three steps back and three forward: the title goes first, then x from 20 to 10 to 0, and the
  // redos run through 10 and 20 to the title Start.
  for (const step of [undo, undo, undo, redo, redo, redo]) {
    await step();
    const { title, canvasX } = await stored(home.id);
    states.push([title, canvasX]);
  }
  expect(states).toEqual([
    ['Home', 20],
    ['Home', 10],
    ['Home', 0],
    ['Home', 10],
    ['Home', 20],
    ['Start', 20],
  ]);
});

test('a connection that is drawn again takes its later changes back on', async () => {
  const { home, list, canvas, settled, undo, redo, lines } = await openCanvas();
  const { commands } = canvas.current;
  const connection = { source: home.id, target: list.id, sourceHandle: 'b-s', targetHandle: 't-t' };
  act(() => commands.connectDesignsWithUndo(connection));
  await settled();
  // This edge has the id of the first drawing. It is kept to be compared with the id that the line
  // gets when it is drawn again.
  const [edge] = toDesignEdges(canvas.current.graph.data?.connections ?? []);
  if (!edge) throw new Error('There is no line');
  await act(async () => commands.changeConnectionStyleWithUndo(edge, { color: '#112233', lineType: 'STEP' }));
  // The first undo takes back the style and the second the connection itself, which leaves the
  // project without lines.
  await undo();
  await undo();
  expect(lines()).toEqual([]);
  await redo();
  await redo();
  expect(lines()).toMatchObject([{ color: '#112233', lineType: 'STEP' }]);
  // The line comes back under a new id, so the redo of the style has to find that one; with the
  // old id it would have no line to change.
  expect(lines()[0]?.id).not.toBe(edge.id);
});

test("undo leaves alone what somebody else has changed since, and goes on with one's own", async () => {
  const { projectId, home, list, canvas, undo, stored } = await openCanvas();
  const { commands } = canvas.current;
  // The rename comes last and is therefore the first to be undone.
  await act(async () => {
    commands.moveDesignWithUndo(list.id, { x: 50, y: 0 }, { x: 0, y: 0 });
    await commands.renameDesignWithUndo(home, 'Mine');
  });
  // The other person's change is sent straight to the service with the current time stamp, past
  // the commands, so the history knows nothing of it.
  const { updatedAt: expectedUpdatedAt } = await stored(home.id);
  await patchDesign(home.id, { projectId, title: 'Theirs', expectedUpdatedAt });

  await undo();
  expect((await stored(home.id)).title).toBe('Theirs');
  // The refused step must not block the history: this second undo reaches the move of List and
  // brings x from 50 back to 0.
  await undo();
  expect((await stored(list.id)).canvasX).toBe(0);
});
