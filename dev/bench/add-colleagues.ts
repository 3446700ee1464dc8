import type { Service } from '../service/service.ts';

/** Makes a project one of a large company. */
export function addColleagues({ control }: Service, projectId: string): void {
  const { users, members } = control.records;
  for (let number = 1; number <= 500; number += 1) {
    const email = `colleague-${number}@dalmuri.example`;
    const { id: userId } = users.add({ name: `Colleague ${number}`, email, profileImageUrl: null });
    members.add({ projectId, userId, role: 'EDITOR' });
  }
}
