/** Services and devices say "success" or a fault's name to developers: only Chinese words are for the user. */
export const forPeople = (said = '') => (/\p{Script=Han}/u.test(said) ? said : '')
