/*
 * Turns the text of a condition into a function that tells whether a record's attributes meet it.
 * The text is cut into tokens, which one TokenReader passes along; readAny() calls readAll(),
 * which calls readTest(), and a parenthesis leads from there back to readAny(). Each of the three
 * returns a closure, so the text is parsed once however many records are tested. An error thrown
 * while parsing ends in parseCondition() as undefined.
 */
import type { Attributes } from './service.ts';

type Condition = (attributes: Attributes) => boolean;

/** A text stands between quotes; a name is a field, a function or a number. */
interface Token {
  kind: 'sign' | 'name' | 'text';
  value: string;
}

/**
 * Understands UPPER(field) LIKE '%T_XT%' and field = 'text', joined by AND, OR and parentheses. Answers undefined for
 * anything else.
 */
export function parseCondition(where: string): Condition | undefined {
  try {
    const tokens = new TokenReader(splitCondition(where));
    const condition = readAny(tokens);
    // Tokens left over spoil the whole text: in a = 'b' c the test is complete, but the c remains.
    return tokens.isAtEnd ? condition : undefined;
  } catch {
    return undefined;
  }
}

/**
 * The sticky flag makes each match begin exactly where the last one ended, so no character is
 * passed over unnoticed. The word boundary keeps a field called ORDER from being read as OR.
 */
const tokenPattern = /\s*(?:(?<sign>\(|\)|=|(?:AND|OR|LIKE)\b)|'(?<text>(?:[^']|'')*)'|(?<name>\w+))/iy;

function splitCondition(where: string): Token[] {
  const tokens: Token[] = [];
  // The pattern is shared by all calls and remembers its position.
  tokenPattern.lastIndex = 0;
  while (tokenPattern.lastIndex < where.trimEnd().length) {
    // Without a match all three are undefined, which leads to the error below.
    const { sign, text, name } = tokenPattern.exec(where)?.groups ?? {};
    if (sign !== undefined) tokens.push({ kind: 'sign', value: sign.toUpperCase() });
    else if (text !== undefined) tokens.push({ kind: 'text', value: text.replaceAll("''", "'") });
    else if (name !== undefined) tokens.push({ kind: 'name', value: name });
    else throw new Error('not a condition');
  }
  return tokens;
}

class TokenReader {
  #next = 0;

  constructor(private readonly tokens: readonly Token[]) {}

  get isAtEnd() {
    return this.#next === this.tokens.length;
  }

  /** Passes over the sign if it comes next, and tells whether it did. */
  skip(sign: string) {
    const token = this.tokens[this.#next];
    const isNext = token?.kind === 'sign' && token.value === sign;
    if (isNext) this.#next += 1;
    return isNext;
  }

  require(sign: string) {
    if (!this.skip(sign)) throw new Error(`${sign} expected`);
  }

  take(...kinds: Token['kind'][]) {
    const token = this.tokens[this.#next];
    if (!token || !kinds.includes(token.kind)) throw new Error(`${kinds.join(' or ')} expected`);
    this.#next += 1;
    return token.value;
  }
}

/**
 * AND binds more tightly than OR because it is read one level deeper: a = 1 OR b = 2 AND c = 3
 * gives two parts here, the second holding two tests.
 */
function readAny(tokens: TokenReader): Condition {
  const parts = readParts(tokens, 'OR', readAll);
  return (attributes) => parts.some((part) => part(attributes));
}

function readAll(tokens: TokenReader): Condition {
  const parts = readParts(tokens, 'AND', readTest);
  return (attributes) => parts.every((part) => part(attributes));
}

function readParts(tokens: TokenReader, sign: string, readPart: (tokens: TokenReader) => Condition) {
  const parts = [readPart(tokens)];
  while (tokens.skip(sign)) parts.push(readPart(tokens));
  return parts;
}

function readTest(tokens: TokenReader): Condition {
  if (tokens.skip('(')) {
    const condition = readAny(tokens);
    tokens.require(')');
    return condition;
  }
  const field = readField(tokens);
  const isLike = tokens.skip('LIKE');
  if (!isLike) tokens.require('=');
  const wanted = tokens.take('text', 'name').toUpperCase();
  // Clients write 1=1 to ask for everything.
  if (field === '1') return () => wanted === '1';
  // A missing or null field counts as empty text, and a number is compared as text, so ANO = 1999
  // is met by the number 1999.
  const read = (attributes: Attributes) => String(attributes[field] ?? '').toUpperCase();
  if (!isLike) return (attributes) => read(attributes) === wanted;
  const pattern = likePattern(wanted);
  return (attributes) => pattern.test(read(attributes));
}

/** All texts are compared in capitals, so that UPPER changes nothing. */
function readField(tokens: TokenReader) {
  const name = tokens.take('name');
  if (name.toUpperCase() !== 'UPPER') return name;
  tokens.require('(');
  const field = tokens.take('name');
  tokens.require(')');
  return field;
}

/**
 * The signs % and _ are not among the escaped ones, so they are still there to be replaced:
 * 'AREIA%' becomes ^AREIA.*$, while a dot in the text matches only a dot.
 */
function likePattern(text: string) {
  const escaped = text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`^${escaped.replaceAll('%', '.*').replaceAll('_', '.')}$`, 's');
}
