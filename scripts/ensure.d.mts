/**
 * Gives TypeScript modules the type of the project folder's path.
 */
export const projectFolder: string;
