// The bill that is being closed.

export const conta = {
  /** Whether it charges the service. The sale of a cash register only follows once that was allowed. */
  FecharMesaComServico: true,
  pessoasMesaFechando: 1,
  /** Whose bill it is: the items that they had when it was asked for. */
  itens: [] as readonly string[],
  /** Where the holder of the card sits. It is printed, and not sent. */
  naMesa: '',
  /** The paper that was composed last, and what it asks for: a Pix code adds itself to the one and charges the other. */
  txtContaImpressa: '',
  totalContaMercadoPago: 0,
}

/** More can't share a bill. */
export const mostPeople = 9999
