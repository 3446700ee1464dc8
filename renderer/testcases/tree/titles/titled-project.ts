import { createContext, useContext } from 'react';

/** The project whose titles are written in a tree. */
export const TitledProject = createContext('');

/** Where the half-typed titles of a project are kept. */
export const titlesRoom = (projectId: string) => `titles ${projectId}`;

export const useTitlesRoom = () => titlesRoom(useContext(TitledProject));
