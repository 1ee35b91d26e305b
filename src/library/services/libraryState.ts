import { newListeners } from "../../foundations/services/listeners";
import { emptyLibraryLayout, type UserLibrary } from "../model/userLibrary";

/**
 * What the client holds of the user's libraries. Only the other services of this folder and tests
 * change it.
 */
let state = emptyLibraryState();
const listeners = newListeners();

export function libraryState(): UserLibrary {
  return state;
}

/** Neither saves nor tells anybody: the service that changes the libraries does both. */
export function setLibraryState(changes: Partial<UserLibrary>): void {
  state = { ...state, ...changes };
}

export function emptyLibraryState(): UserLibrary {
  return {
    libraries: [],
    unreadable: [],
    layout: emptyLibraryLayout(),
    categoryIcons: {},
    migratedSources: [],
  };
}

export const onLibraryChange = listeners.add;
export const notifyLibraryChange = listeners.tell;
