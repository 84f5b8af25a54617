/** The sample members. Their addresses are reserved for examples and their numbers not given out: they reach nobody. */

const COUNTRY = 'Zimbabwe'
const cities = ['Kwekwe', 'Harare', 'Bulawayo']

const names: [fullName: string, age: number][] = [
  ['Tendai Moyo', 28],
  ['Rudo Chikafu', 26],
  ['Farai Mutasa', 31],
  ['Nyasha Dube', 25],
  ['Tafadzwa Sibanda', 33],
  ['Chipo Marufu', 29],
  ['Kudzai Nhamo', 30],
  ['Rumbidzai Gumbo', 27],
  ['Takudzwa Zhou', 32],
  ['Vimbai Makoni', 26],
  ['Thabo Ndlovu', 30],
  ['Nomsa Khumalo', 28],
  ['Sipho Ncube', 33],
  ['Thandiwe Nkomo', 25],
  ['Bongani Mpofu', 29],
]

export const samplePeople = names.map(([fullName, age], index) => ({
  fullName,
  email: `${fullName.toLowerCase().replace(' ', '.')}@samples.example.com`,
  phone: `+2637000000${String(index + 1).padStart(2, '0')}`,
  city: cities[Math.floor(index / 5)] as string,
  country: COUNTRY,
  age,
}))

export type SamplePerson = (typeof samplePeople)[number]
