/** What stands before a technician's number in the council, and before the number of the ART or TRT for the work. */
export const registrationLabels = { crea: 'CREA/CFT', art: 'ART/TRT' } as const;

/** The same in forms, and in tables whose labels all have blanks around the stroke. */
export const spacedRegistrationLabels = { crea: 'CREA / CFT', art: 'ART / TRT' } as const;

/** Many type the council's name with the number, before it or after it, and not all belong to CREA. */
export function formatCreaNumber(text: string): string {
  return /\b(crea|cft|crt|cau)/i.test(text) ? text.trim() : `CREA ${text}`;
}

/** Technicians have a TRT, architects an RRT, and many type that with the number. */
export function formatArtNumber(text: string): string {
  return /\b(art|trt|rrt)(?![a-z])/i.test(text) ? text.trim() : `ART ${text}`;
}
