export function parseCondition(where: string): ((attributes: Record<string, unknown>) => boolean) | undefined;
