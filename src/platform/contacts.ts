/** Who answers to the users where a build names nobody; the legal pages are filled with it outside the program. */
export const defaultSupportEmail = 'suporte@velunor.example';
export const defaultOperator = 'Velunor Engenharia';
