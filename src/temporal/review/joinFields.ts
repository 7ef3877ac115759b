/** Two copies of a record and, if it is known, the one from which both went on. */
export interface Copies<Value> {
  later: Value;
  former: Value;
  common?: Value;
}

type Choices<Fields> = { [Name in keyof Fields]?: (copies: Copies<Fields[Name]>) => Fields[Name] };

const isSame = (one: unknown, other: unknown) =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/**
 * The record with what each copy has changed. Where both changed a field, or nobody knows, `choices` decides; without a
 * choice the later copy's value stays. Returns the later copy itself if the other has nothing new.
 */
export function joinFields<Fields extends object>(
  { later, former, common }: Copies<Fields>,
  choices: Choices<Fields> = {},
): Fields {
  const joinField = <Name extends keyof Fields>(name: Name): Fields[Name] => {
    if (common && isSame(former[name], common[name])) return later[name];
    if (common && isSame(later[name], common[name])) return former[name];
    const choose = choices[name];
    return choose
      ? choose({ later: later[name], former: former[name], common: common?.[name] })
      : later[name];
  };
  const names = Object.keys({ ...later, ...former }) as (keyof Fields)[];
  const news = names
    .map((name) => [name, joinField(name)] as const)
    .filter(([name, value]) => value !== later[name]);
  return news.length === 0 ? later : { ...later, ...Object.fromEntries(news) };
}
